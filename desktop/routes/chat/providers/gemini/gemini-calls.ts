import { buildToolResultContinuation } from '../../../../utils/models/chat/tool-result-continuation.js';
import type {
  RoundAnswer,
  RoundToolCall,
  ToolResult,
} from '../../../../utils/models/model-rounds/model-round.js';
import { findBuiltInTool } from '../../../../utils/tools/catalogue/built-in-tools.js';
import { runStreamedTool, type StreamTurn } from '../stream-turn.js';
import { parsePseudoCalls } from './pseudo-calls.js';
import { completeSearch } from './search-query.js';

/** Narrated: the model only wrote the call into its text. */
export type GeminiCall = { call: RoundToolCall; isNarrated: boolean };

/** What the model is told after its answer, while the calls run. */
export type ToldResults = { results: ToolResult[]; remarks: unknown[] };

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
export function listCalls({ toolCalls }: RoundAnswer, text: string): GeminiCall[] {
  return [
    ...toolCalls.map((call) => ({ call, isNarrated: false })),
    ...parsePseudoCalls(text).map(({ name, args }) => ({
      call: { name, arguments: args },
      isNarrated: true,
    })),
  ];
}

/** Runs a call, and adds what the model is told of it. */
export async function runGeminiCall(
  turn: StreamTurn,
  { call, isNarrated }: GeminiCall,
  told: ToldResults,
  question: string,
): Promise<void> {
  const { name } = call;
  const args = name === 'memory-search' ? completeSearch(call.arguments, question) : call.arguments;
  const isRefused = isNarrated && !LOCAL_READ_TOOLS.has(findBuiltInTool(name)?.name ?? '');
  const executeTool = isRefused ? async () => ({ error: NARRATED_CALL_ERROR }) : turn.executeTool;
  const outcome = await runStreamedTool(turn, { ...call, arguments: args }, executeTool);
  if (!isNarrated) {
    told.results.push({ ...outcome, call });
    return;
  }
  // The provider takes a function response only for a call of its own.
  const text = buildToolResultContinuation(name, args, outcome.result);
  told.remarks.push({ type: 'text', text }, ...(outcome.images ?? []));
}
