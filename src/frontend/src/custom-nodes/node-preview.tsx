import type { CSSProperties } from 'react';
import { NODE_KIND_THEME } from '../canvas/graph/node-themes.js';
import { CustomNodeRuntime } from '../canvas/nodes/custom/custom-node-runtime.js';
import type { CustomNode } from '../canvas/nodes/custom/read-custom-node.js';
import { readableOn } from '../canvas/nodes/kit/readable-on.js';

const SAMPLE_RESULT = {
  result: 'This is sample tool result data. Your custom node will display actual tool results here.',
  data: { example: 'value', nested: { property: 'test' } },
};

const { accent } = NODE_KIND_THEME.tool;
const COLOURS = {
  '--node-hue': accent,
  '--node-fill': accent,
  '--node-on-fill': readableOn(accent),
} as CSSProperties;

/** The node as it will stand on the canvas, with a result that is made up. */
export function NodePreview({ node }: { node: CustomNode }) {
  const data = {
    label: node.name,
    toolName: Object.keys(node.toolMapping)[0] ?? 'sample-tool',
    toolArgs: { example: 'parameter' },
    toolResult: SAMPLE_RESULT,
    status: 'success',
  };
  return (
    <div className="flex flex-col gap-2">
      <p className="text-ink-faint text-sm">
        As it shows a tool's result, here a made-up one. It runs without network or access to your data.
      </p>
      <div
        style={COLOURS}
        className="flex min-w-65 flex-col rounded-lg border border-line-strong bg-panel shadow-float"
      >
        <CustomNodeRuntime
          {...{ id: 'preview-node', data, selected: false, customNodeId: node.id, node, isPreview: true }}
        />
      </div>
    </div>
  );
}
