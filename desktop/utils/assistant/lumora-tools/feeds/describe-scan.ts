import type { SpecialToolResult } from '../../lumora-streaming/turn-types.js';

/** A scan without a digest says why, and counts as an error: the model is not to tell of fresh news. */
export function describeScan(result: { success: boolean }): SpecialToolResult {
  return { resultText: JSON.stringify(result), isError: !result.success };
}
