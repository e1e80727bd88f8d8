import { buildToolResultContinuation } from '#desktop/utils/models/chat/tool-result-continuation.js';
import type {
  PlayedRound,
  ProposedToolCall,
  RoundAnswer,
  ToolResult,
} from '#desktop/utils/models/model-rounds/model-round.js';
import type { CallOutcome } from '#desktop/utils/models/tool-loop/call-runner.js';
import type { FinishedRound } from '#desktop/utils/models/tool-loop/tool-loop.js';
import { findBuiltInTool } from '#desktop/utils/tools/catalogue/built-in-tools.js';
import { runStreamedTool, type StreamTurn } from '../stream-turn.js';
import { parsePseudoCalls } from './pseudo-calls.js';
import { completeSearch } from './search-query.js';

/** A call that the model only wrote into its text. */
type NarratedCall = ProposedToolCall & { isNarrated: true };

/**
 * They read on this computer and change nothing. Whatever is not named here could do harm when the model only quotes the
 * call from a page: carry out what it knows, or leave something behind.
 */
const LOCAL_READ_TOOLS: ReadonlySet<string> = new Set([
  'memory-search',
  'read_memory',
  'search-conversation-history',
  'conversation-search',
  'conversation-summaries',
  'memory-info',
  'search_self_memory',
  'list-ingested-documents',
  'get-document-chunks',
  'get-specific-chunk-content',
  'list-notebook-pages',
  'read-notebook-page',
  'search-notebook-pages',
  'fetch-notebook-image',
  'keystone-list',
  'project-list',
  'get_project_shared_context',
  'fs-list',
  'fs-read',
  'fs-read-chunk',
  'fs-read_json',
  'fs-read_csv',
  'read_file_content',
  'search_files',
]);

const NARRATED_CALL_ERROR =
  'This tool does not run for a call that is written as text, since it may be a quotation. Use functionCall.';

/** All that one answer asks for, the real calls first. */
export function listCalls({ toolCalls }: RoundAnswer, text: string): ProposedToolCall[] {
  const narrated = parsePseudoCalls(text).map(
    ({ name, args }): NarratedCall => ({ name, arguments: args, isNarrated: true }),
  );
  return [...toolCalls, ...narrated];
}

export async function runGeminiCall(
  turn: StreamTurn,
  call: ProposedToolCall,
  id: string,
  question: string,
): Promise<ToolResult> {
  const { name } = call;
  const args = name === 'memory-search' ? completeSearch(call.arguments, question) : call.arguments;
  const isRefused = isNarrated(call) && !LOCAL_READ_TOOLS.has(findBuiltInTool(name)?.name ?? '');
  const executeTool = isRefused ? async () => ({ error: NARRATED_CALL_ERROR }) : turn.executeTool;
  const outcome = await runStreamedTool(turn, { ...call, arguments: args }, id, executeTool);
  return { ...outcome, call };
}

/** The provider takes a function response only for a call of its own, so that others are answered as text. */
export function toGeminiRound({ answer, results, remarks }: FinishedRound<RoundAnswer>): PlayedRound {
  return {
    answer,
    results: results.filter(({ call }) => !isNarrated(call)),
    remarks: [
      ...results.filter(({ call }) => isNarrated(call)).flatMap(toParts),
      ...(remarks ? [toTextPart(remarks)] : []),
    ],
  };
}

function toParts({
  call: { name, arguments: args },
  result,
  images = [],
  isRefused,
}: CallOutcome): unknown[] {
  return [toTextPart(isRefused ? result : buildToolResultContinuation(name, args, result)), ...images];
}

function toTextPart(text: unknown) {
  return { type: 'text', text };
}

function isNarrated(call: ProposedToolCall): boolean {
  return 'isNarrated' in call;
}
