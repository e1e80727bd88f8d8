import { useMemo } from 'react';
import { Notice } from '#lib/ui/notice.js';
import { raise } from '#lib/window/window-events.js';
import { parseToolResult } from '#shared/graph/parse-tool-result.js';
import { SandboxedHtmlPreview } from '../preview/sandboxed-html-preview.js';
import type { RuntimeData } from './custom-node-runtime.js';
import type { CustomNode } from './read-custom-node.js';
import { buildCustomNodeSandboxDocument } from './sandbox/sandbox-document.js';
import { serializeSandboxProps } from './sandbox/sandbox-props.js';
import { useCompiledComponent } from './sandbox/use-compiled-component.js';
import { useFrameData } from './sandbox/use-frame-data.js';

type CustomNodeVisualProps = {
  id: string;
  data: RuntimeData;
  selected: boolean;
  node: CustomNode;
  isPreview?: boolean;
};

/** The node's own component in a frame that reaches nothing. What it reports is the node's result. */
export function CustomNodeVisual({ id, data, selected, node, isPreview }: CustomNodeVisualProps) {
  const { compiledCode, error } = useCompiledComponent(node.component);
  const { frameData, noteReport } = useFrameData(data);
  const html = useMemo(
    () =>
      compiledCode &&
      buildCustomNodeSandboxDocument({
        compiledCode,
        propsLiteral: serializeSandboxProps({ id, data: withOwnAnswer(frameData), selected: false }),
        origin: location.origin,
      }),
    [compiledCode, id, frameData],
  );

  const takeResult = (result: unknown) => {
    noteReport(result);
    raise('kestrelbay:update-node', { nodeId: id, updates: { status: 'success', toolResult: result } });
    raise('kestrelbay:push-downstream', { sourceNodeId: id, result, toolName: 'custom-node-component' });
  };

  if (error) return <Notice tone="bad">Could not compile this node's component: {error}</Notice>;
  if (!html) return <p className="text-ink-faint">Preparing sandboxed visual…</p>;
  return (
    <SandboxedHtmlPreview
      html={html}
      nodeId={id}
      assetOrigin={location.origin}
      onResult={takeResult}
      // A click on the node must not begin a game anew.
      news={selected}
      title={`${node.name} visual`}
      className={`nodrag nopan nowheel w-full shrink-0 rounded-md ${isPreview ? 'h-65' : 'h-85'}`}
    />
  );
}

/** Components are written for what a tool itself has answered. What they have reported comes back to them as it was. */
function withOwnAnswer(data: RuntimeData): RuntimeData {
  const { toolName, toolResult } = data;
  if (!toolName || typeof toolResult === 'string') return data;
  return { ...data, toolResult: parseToolResult(toolResult) };
}
