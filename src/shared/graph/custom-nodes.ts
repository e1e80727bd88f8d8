import { portableName } from '../texts/portable-name.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '../values/unknown-values.js';

/** What `GET /api/custom-nodes/list` answers. */
export type CustomNodeList = { success: true; nodes: CustomNodeDefinition[] };

/** What `GET /api/custom-nodes/:nodeId` answers: the manifest as it was written, so nothing of it is certain. */
export type CustomNodeAnswer =
  | { success: true; node: JsonRecord & { id: string; component: string } }
  | { success: false; notFound: true; error: string };

/** A kind of node that the user has made. Its nodes show the results of the tools that `toolMapping` names. */
export type CustomNodeDefinition = CustomNodeSummary & {
  id: string;
  path: string;
};

/** What the file `node.json` says for certain, once `summarizeManifest` has read it. */
export type CustomNodeSummary = {
  name: string;
  version: string;
  description: string;
  type: 'input' | 'output' | 'both';
  /** By tool name, `true` for those that the node serves. */
  toolMapping: Record<string, unknown>;
};

const NODE_TYPES = ['input', 'output', 'both'] as const;

export function summarizeManifest(manifest: unknown, defaultName: string): CustomNodeSummary {
  const { name, version, description, type, toolMapping } = recordOf(manifest);
  return {
    name: textOf(name) || defaultName,
    version: textOf(version) || '1.0.0',
    description: textOf(description),
    type: NODE_TYPES.find((known) => known === type) ?? 'output',
    toolMapping: isRecord(toolMapping) ? toolMapping : {},
  };
}

/** The first tool that the node serves is the one that it runs. */
export function findMappedTool(toolMapping: Record<string, unknown>): string | undefined {
  return Object.keys(toolMapping).find((name) => toolMapping[name]);
}

/** The folder in which a node of this name is kept, and with it the node's id. */
export function toCustomNodeId(name: string): string {
  return portableName(name, (title) => title.toLowerCase().replaceAll(/[^a-z0-9]/g, '-'));
}

/** The body of `POST /api/tools/execute`. */
export type ToolRun = { toolName: string; toolArgs: JsonRecord; projectId?: string };

/** What it answers. What the tool itself says went wrong is a result, too. */
export type ToolRunAnswer =
  | { success: true; toolName: string; result: unknown; status: 'success' }
  | { success: false; error: string; status?: 'error' };

/** The body of `POST /api/custom-node-execute/:nodeId`; `_upstreamContext` is what the nodes before say. */
export type CustomNodeRun = { args: JsonRecord; projectId?: string; _upstreamContext?: string };

/** One line of the answer of `POST /api/custom-node-execute/:nodeId`. Nothing follows an error. */
export type CustomNodeRunEvent =
  | { type: 'start'; pattern: 'blocking'; timestamp: string }
  | { type: 'start'; pattern: 'poll'; runId: unknown; bindings: JsonRecord; timestamp: string }
  | { type: 'progress'; data: unknown }
  | { type: 'result'; result: unknown }
  | { type: 'done' }
  | { type: 'error'; error: string; code: string };
