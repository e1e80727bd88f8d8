import { type CSSProperties, useMemo, useState } from 'react';
import { useWindowEvent } from '#lib/window/window-events.js';
import { NODE_KIND_THEME } from '../canvas/graph/node-themes.js';
import { CustomNodeRuntime, type RuntimeData } from '../canvas/nodes/custom/custom-node-runtime.js';
import type { CustomNode } from '../canvas/nodes/custom/read-custom-node.js';
import { readableOn } from '../canvas/nodes/kit/readable-on.js';
import { createSampleData } from './sample-data.js';

const { accent } = NODE_KIND_THEME.tool;
const COLOURS = {
  '--node-hue': accent,
  '--node-fill': accent,
  '--node-on-fill': readableOn(accent),
} as CSSProperties;

const ID = 'preview-node';

/** The node as it will stand on the canvas, with a result that is made up until its tool has run. */
export function NodePreview({ node }: { node: CustomNode }) {
  /** What the node would keep on the canvas. */
  const [kept, setKept] = useState<Partial<RuntimeData>>({});
  useWindowEvent('kestrelbay:update-node', ({ nodeId, updates }) => {
    if (nodeId === ID) setKept((kept) => ({ ...kept, ...updates }));
  });
  const sample = useMemo(() => createSampleData(node), [node]);
  // New data would begin the node's picture anew.
  const data = useMemo(() => ({ ...sample, ...kept }), [sample, kept]);
  return (
    <div className="flex flex-col gap-2">
      <div
        style={COLOURS}
        className="flex min-w-65 flex-col rounded-lg border border-line-strong bg-panel shadow-float"
      >
        <CustomNodeRuntime
          {...{
            id: ID,
            data,
            selected: false,
            customNodeId: node.id,
            node,
            isPreview: true,
          }}
        />
      </div>
      <p className="text-ink-faint text-xs">
        {kept.toolName
          ? 'These are the values that its tool has just given.'
          : `The values are made up${node.fields ? ' until you run its tool' : ''}.`}{' '}
        What is drawn here has no access to the network or your data by itself.
      </p>
    </div>
  );
}
