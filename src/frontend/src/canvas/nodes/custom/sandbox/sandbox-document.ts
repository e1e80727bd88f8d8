import { version } from 'react';
import { buildSandboxModuleShim } from './module-shim.js';

/** React as one script, which the application's own build makes. */
const SANDBOX_FRAMEWORK_BUNDLE_PATH = `/gw-lib/react@${version}/react-bundle.js`;

const STYLES = `
  :root { color-scheme: dark; }
  html, body, #kestrelbay-node-root { height: 100%; margin: 0; }
  body { background: transparent; color: #e7ecf5; font: 14px system-ui, sans-serif; }
  .kestrelbay-node-error {
    margin: 8px; padding: 8px; border: 1px solid #f87171; border-radius: 6px;
    background: #450a0a; color: #fca5a5; font-size: 12px; white-space: pre-wrap; overflow-wrap: anywhere;
  }`;

// A script of its own: what follows may be no valid script, and then nothing of it runs.
const ERROR_SCRIPT = `
'use strict';
function showError(error) {
  const message = document.createElement('pre');
  message.className = 'kestrelbay-node-error';
  message.textContent = 'Custom node component failed:\\n' + ((error && (error.stack || error.message)) || String(error));
  document.getElementById('kestrelbay-node-root').replaceChildren(message);
}
function showScriptError(event) { showError(event.error || event.message); }
addEventListener('error', showScriptError);`;

type SandboxContent = {
  compiledCode: string;
  /** See `serializeSandboxProps`. */
  propsLiteral: string;
  origin: string;
};

/** The page in which a node's visual runs, shut off from everything but React. */
export function buildCustomNodeSandboxDocument({
  compiledCode,
  propsLiteral,
  origin,
}: SandboxContent): string {
  return `<style>${STYLES}
</style>
<div id="kestrelbay-node-root"></div>
<script src="${origin}${SANDBOX_FRAMEWORK_BUNDLE_PATH}"></script>
<script>${ERROR_SCRIPT}
</script>
<script>
'use strict';
removeEventListener('error', showScriptError);
{
  const props = JSON.parse(${propsLiteral});
  try {
    const { React, ReactDOM } = globalThis;
    if (!React || !ReactDOM) {
      throw new Error("The sandbox's framework runtime failed to load from ${SANDBOX_FRAMEWORK_BUNDLE_PATH}");
    }
    ${buildSandboxModuleShim()}
    const module = { exports: {} };
    (function (module, exports, require, React, ReactDOM) {
      // The component may declare these names itself.
      {
${keepInScript(compiledCode)}
      }
    })(module, module.exports, require, React, ReactDOM);
    const isComponent = (value) => typeof value === 'function';
    const exported = module.exports;
    const Component = [exported.default, exported, ...Object.values(exported)].find(isComponent);
    if (!Component) throw new Error('The component file has no default export that is a React component');
    const root = ReactDOM.createRoot(document.getElementById('kestrelbay-node-root'), {
      onUncaughtError: showError,
    });
    const draw = (selected) => root.render(React.createElement(Component, { ...props, selected }));
    draw(false);
    addEventListener('message', ({ source, data }) => {
      if (source === parent && typeof data === 'boolean') draw(data);
    });
  } catch (error) {
    showError(error);
  }
}
</script>`;
}

/** Code that speaks of scripts must not end the one it stands in. These signs occur in texts and comments only. */
function keepInScript(code: string): string {
  return code.replaceAll(/<(?=\/script|!--)/gi, '\\x3c');
}
