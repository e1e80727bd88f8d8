import { Puzzle } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { Notice } from '#lib/ui/notice.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { InlineSpinner } from '../kit/inline-spinner.js';
import { NodeBody } from '../kit/node-body.js';
import { NodeHeader } from '../kit/node-header.js';
import { CustomNodeDetails } from './custom-node-details.js';
import { CustomNodeVisual } from './custom-node-visual.js';
import type { CustomNode } from './read-custom-node.js';
import { ToolForm } from './tool-form.js';

/** The tool that the node last ran or shows, and what came of it. */
export type RuntimeData = NodeData & {
  toolName?: string;
  toolArgs?: unknown;
  toolResult?: unknown;
  errorDetails?: unknown;
};

type CustomNodeRuntimeProps = {
  /** Of the node on the canvas. */
  id: string;
  data: RuntimeData;
  selected: boolean;
  /** Of the kind of node. */
  customNodeId: string;
  node: CustomNode | null;
  /** Stands there until the manifest is known. */
  title?: string;
  isLoading?: boolean;
  error?: string | null;
  /** What the nodes before it say, for those that read it. */
  gatherUpstream?: () => string;
  runTurn?: CanvasOps['runTurn'];
  /** In a smaller place than the canvas. */
  isPreview?: boolean;
};

const SANDBOX_NOTE =
  "This node's visual is generated code. It runs in a sandbox with no network access and no access to the app or your settings.";

/** What a kind of node that the user has made shows and does. */
export function CustomNodeRuntime({
  id,
  data,
  selected,
  customNodeId,
  node,
  title,
  isLoading,
  error,
  gatherUpstream,
  runTurn,
  isPreview,
}: CustomNodeRuntimeProps) {
  return (
    <>
      <NodeHeader
        icon={Puzzle}
        title={node?.name || title || data.label || 'Custom node'}
        isBypassed={data.bypassed}
      >
        <span className="truncate">{node ? `v${node.version} · ${node.type}` : customNodeId}</span>
        {node?.component.trim() && (
          <span title={SANDBOX_NOTE}>
            <Badge>Sandboxed visual</Badge>
          </span>
        )}
      </NodeHeader>
      <NodeBody>
        <div className="flex flex-col gap-3">
          {isLoading && (
            <p role="status" className="text-ink-faint">
              <InlineSpinner /> Loading custom node data…
            </p>
          )}
          {error && <Notice tone="bad">{error}</Notice>}
          {node?.description && <p className="break-words text-ink-soft">{node.description}</p>}
          {node?.tool && !node.fields && !isPreview && data.toolResult === undefined && (
            <p className="text-ink-soft">
              It shows what the tool “{node.tool}” finds: ask a model on this canvas to use it, or draw a line
              here from a node that runs it.
            </p>
          )}
          {node?.component.trim() && <CustomNodeVisual {...{ id, data, selected, node, isPreview }} />}
          {node?.fields && (
            <ToolForm
              // Other fields are another form.
              key={JSON.stringify(node.fields)}
              {...{ id, node, gatherUpstream, runTurn }}
              fields={node.fields}
              lastArgs={recordOf(data.toolArgs)}
              projectId={data.projectId}
            />
          )}
          <CustomNodeDetails {...{ data, node }} />
        </div>
      </NodeBody>
    </>
  );
}
