import { fileURLToPath } from 'node:url';
import { version } from 'react';
import { build, type Plugin, type Rollup } from 'vite';

const FILE_NAME = `gw-lib/react@${version}/react-bundle.js`;

/** Adds React as one plain script for sandboxed frames, since it is published only in modules. */
export function frameLibrary(): Plugin {
  let code: Promise<string> | undefined;
  const getCode = () => {
    code ??= buildReactScript();
    return code;
  };
  return {
    name: 'frame-library',
    applyToEnvironment: ({ name }) => name === 'client',
    configureServer({ middlewares }) {
      middlewares.use(`/${FILE_NAME}`, async (_req, res) => {
        res.setHeader('Content-Type', 'text/javascript');
        // A frame's origin is opaque, so to the browser every address is a foreign one.
        res.setHeader('Access-Control-Allow-Origin', '*');
        res.end(await getCode());
      });
    },
    async generateBundle() {
      this.emitFile({ type: 'asset', fileName: FILE_NAME, source: await getCode() });
    },
  };
}

async function buildReactScript(): Promise<string> {
  const entry = fileURLToPath(new URL('react-globals.ts', import.meta.url));
  const built = await build({
    configFile: false,
    logLevel: 'error',
    mode: 'production',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: { write: false, lib: { entry, formats: ['iife'], name: 'frameLibrary' } },
  });
  // One entry in one format: one output with one script.
  const [{ output }] = built as [Rollup.RollupOutput];
  return output[0].code;
}
