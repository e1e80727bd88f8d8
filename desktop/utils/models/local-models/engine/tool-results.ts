/*
 * Works out how many letters of tool results fit beside the prompt and the answer, and cuts longer
 * results.
 */
import { cutText } from '#shared/texts/cut-text.js';

const RESPONSE_RESERVE_TOKENS = 2048;
const MIN_ROOM_TOKENS = 512;
const LETTERS_PER_TOKEN = 3;
const SAFETY = 0.85;
const MIN_LETTERS = 2000;

/** How many letters all tool results of one turn may have together, so that the model can still answer. */
export function sizeToolResults(contextSize: number, promptTokens: number): number {
  // A context of 8192 with a prompt of 2000 leaves 4144 tokens, so 10567 letters. A full context
  // counts as 512 tokens, or 1305 letters, which the lower limit raises to 2000.
  const room = Math.max(MIN_ROOM_TOKENS, contextSize - promptTokens - RESPONSE_RESERVE_TOKENS);
  return Math.max(MIN_LETTERS, Math.floor(room * LETTERS_PER_TOKEN * SAFETY));
}

export function trimToolResultForLocal(resultStr: string, toolName: string, charBudget: number): string {
  if (typeof resultStr !== 'string' || resultStr.length <= charBudget) return resultStr;
  const source = toolName ? ` from "${toolName}"` : '';
  return `${cutText(resultStr, charBudget)}\n\n[Trimmed for local context: showing the first ${charBudget} of ${resultStr.length} characters${source}. The full result is preserved in the tool-call node — refine your query or ask for specifics if you need more.]`;
}
