/*
 * Folds the turns of an answer so that each unbroken run of tool calls becomes one group, while
 * other turns pass through unchanged and in place. The turns are read once: calls gather until a
 * different turn or the end of the list closes the run, which is then counted, classified and
 * summed up. An empty list gives an empty list.
 */
import type { ProcessedTurn } from '#shared/chat/chat-reply.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

type ToolGroupType = 'file_operations' | 'data_query' | 'system' | 'mixed';

type GroupedToolCall = {
  toolName: string;
  toolArgs: unknown;
  toolResult: unknown;
  status?: string;
  errorDetails?: unknown;
};

export type ToolCallGroup = {
  type: 'toolCallGroup';
  toolCalls: GroupedToolCall[];
  /** Such as "3 operations: 2 succeeded, 1 failed". */
  summary: string;
  groupType: ToolGroupType;
  successCount: number;
  errorCount: number;
};

/** A step of an answer as the canvas shows it: one node each. */
export type AnswerItem = Exclude<ProcessedTurn, { type: 'toolCall' }> | ToolCallGroup;

const TOOL_KINDS: [ToolGroupType, ReadonlySet<string>][] = [
  ['file_operations', new Set(['create_directory', 'write_file', 'read_file', 'delete_file', 'move_file'])],
  [
    'data_query',
    new Set(['get_current_directory', 'list_files', 'memory-search', 'list-ingested-documents']),
  ],
  ['system', new Set(['run_command', 'get_system_info'])],
];

/** Gathers each run of tool calls in one item. */
export function groupToolTurns(turns: ProcessedTurn[]): AnswerItem[] {
  const items: AnswerItem[] = [];
  let calls: GroupedToolCall[] = [];
  // The length test keeps two texts in a row from getting an empty group between them. A new array
  // is assigned instead of emptying the old one, which the group just pushed still holds as its
  // toolCalls.
  function closeRun(): void {
    if (calls.length > 0) items.push(toGroup(calls));
    calls = [];
  }
  // Two calls, a text and one more call become a group of two, the text and a group of one.
  for (const turn of turns) {
    if (turn.type === 'toolCall') {
      calls.push(toCall(turn));
    } else {
      closeRun();
      items.push(turn);
    }
  }
  // No later turn closes a run that ends the list, so without this its calls would be lost.
  closeRun();
  return items;
}

/** What the calls have in common; names that belong to no kind do not count. */
function classifyToolGroup(calls: Pick<GroupedToolCall, 'toolName'>[]): ToolGroupType {
  // Counts kinds, not calls: read_file with write_file is one kind, read_file with run_command is
  // two and so 'mixed'. An unknown name beside read_file changes nothing, but unknown names alone
  // match no kind and are 'mixed' as well.
  const kinds = TOOL_KINDS.filter(([, names]) => calls.some(({ toolName }) => names.has(toolName)));
  return kinds.length === 1 ? kinds[0]![0] : 'mixed';
}

/**
 * A call with another status, or none, is in neither count, so the two may add up to less than the
 * number of calls.
 */
export function countCalls(calls: { status?: string }[]): { successCount: number; errorCount: number } {
  const count = (status: string) => calls.filter((call) => call.status === status).length;
  return { successCount: count('success'), errorCount: count('error') };
}

function toGroup(toolCalls: GroupedToolCall[]): ToolCallGroup {
  const { successCount, errorCount } = countCalls(toolCalls);
  const operations = toolCalls.length > 1 ? 'operations' : 'operation';
  const failures = errorCount > 0 ? `, ${errorCount} failed` : '';
  return {
    type: 'toolCallGroup',
    toolCalls,
    summary: `${toolCalls.length} ${operations}: ${successCount} succeeded${failures}`,
    groupType: classifyToolGroup(toolCalls),
    successCount,
    errorCount,
  };
}

/** The chat routes use two sets of names for the same fields. */
function toCall(turn: JsonRecord): GroupedToolCall {
  // The first name wins where both are set. As ?? passes over null and undefined only, a result of
  // 0, false or '' is kept.
  return {
    toolName: String(turn.toolName ?? turn.name),
    toolArgs: turn.toolArgs ?? turn.arguments,
    toolResult: turn.toolResult ?? turn.result,
    status: typeof turn.status === 'string' ? turn.status : undefined,
    errorDetails: turn.errorDetails,
  };
}
