import type { NodeData } from '#shared/graph/graph-records.js';

/** One call of a tool. Graphs saved long ago may miss any of it. */
export type ToolCall = {
  label?: string;
  toolName?: string;
  /** An object, or its JSON text. */
  toolArgs?: unknown;
  /** "Running…" until the result is there. */
  toolResult?: unknown;
  /** "pending", "success", "error", "blocked" (the same call again, which was not run) or "unknown". */
  status?: string;
  errorDetails?: unknown;
};

export type ToolCallData = NodeData & ToolCall;

export type ToolCallGroupData = NodeData & {
  toolCalls?: ToolCall[];
  summary?: string;
  groupType?: string;
  successCount?: number;
  errorCount?: number;
  /** More calls may join. */
  streamActive?: boolean;
  showExpanded?: boolean;
  /** The open card: the node's id, "-tool-" and the index of the call. */
  expandedToolId?: string;
};
