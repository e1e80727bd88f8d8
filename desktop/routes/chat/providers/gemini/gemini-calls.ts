import type { FunctionCall, Part } from '@google/genai';
import { buildToolResultContinuation } from '../../../../utils/chat/tool-result-continuation.js';
import { findBuiltInTool } from '../../../../utils/tools/built-in-tools.js';
import { WRITE_TOOLS } from '../request-tools.js';
import { runStreamedTool, type StreamTurn } from '../stream-turn.js';
import { toImageParts, toResponseParts } from './gemini-contents.js';
import { parsePseudoCalls } from './pseudo-calls.js';
import { completeSearch } from './search-query.js';

/** Narrated: the model only wrote the call into its text. */
export type GeminiCall = FunctionCall & { isNarrated: boolean };

const NARRATED_CALL_ERROR =
  'This tool does not run for a call that is written as text, since it may be a quotation. Use functionCall.';

/** All that one answer asks for, the real calls first. */
export function listCalls(parts: Part[], text: string): GeminiCall[] {
  return [
    ...parts.flatMap(({ functionCall: call }) => (call ? [{ ...call, isNarrated: false }] : [])),
    ...parsePseudoCalls(text).map((call) => ({ ...call, isNarrated: true })),
  ];
}

/** Runs a call, and gives what the model is told of it. */
export async function runGeminiCall(turn: StreamTurn, call: GeminiCall, question: string): Promise<Part[]> {
  const { id, name = '', isNarrated } = call;
  const args = name === 'memory-search' ? completeSearch(call.args ?? {}, question) : (call.args ?? {});
  const isRefused = isNarrated && !isHarmless(name);
  const executeTool = isRefused ? async () => ({ error: NARRATED_CALL_ERROR }) : turn.executeTool;
  const outcome = await runStreamedTool(turn, { id, name, args }, executeTool);
  if (!isNarrated) return toResponseParts(call, outcome);
  // The provider takes a function response only for a call of its own.
  const text = buildToolResultContinuation(name, args, outcome.result);
  return [{ text }, ...toImageParts(outcome.image)];
}

/** What the tools of the user's own servers do, nobody knows here: they may delete files or send messages. */
function isHarmless(name: string): boolean {
  return findBuiltInTool(name) !== undefined && !WRITE_TOOLS.has(name);
}
