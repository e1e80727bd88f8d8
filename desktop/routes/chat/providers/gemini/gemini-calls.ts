import { buildToolResultContinuation } from '../../../../utils/chat/tool-result-continuation.js';
import type { RoundAnswer, RoundToolCall, ToolResult } from '../../../../utils/model-rounds/model-round.js';
import { findBuiltInTool } from '../../../../utils/tools/built-in-tools.js';
import { WRITE_TOOLS } from '../request-tools.js';
import { runStreamedTool, type StreamTurn } from '../stream-turn.js';
import { parsePseudoCalls } from './pseudo-calls.js';
import { completeSearch } from './search-query.js';

/** Narrated: the model only wrote the call into its text. */
export type GeminiCall = { call: RoundToolCall; isNarrated: boolean };

/** What the model is told after its answer, while the calls run. */
export type ToldResults = { results: ToolResult[]; remarks: unknown[] };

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
  const isRefused = isNarrated && !isHarmless(name);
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

/** What the tools of the user's own servers do, nobody knows here: they may delete files or send messages. */
function isHarmless(name: string): boolean {
  return findBuiltInTool(name) !== undefined && !WRITE_TOOLS.has(name);
}
