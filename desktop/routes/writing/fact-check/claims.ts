import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { FactCheckFinding } from '#shared/writing/writing-steps.js';
import { wordsOf } from '../../../utils/models/model-output/field-text.js';
import { parseWholeJson } from '../../../utils/models/model-output/parse-model-json.js';

/** A claim that only the web can confirm. */
export type WebClaim = { claim: string; kind: string; tavilyQueryHint: string };

export function readFindings(value: unknown): FactCheckFinding[] {
  // The model's own words are shown as they are: an unknown status counts in the total only.
  return listOf(value)
    .filter(isRecord)
    .map((finding) => {
      // A screen that is to show an object as a text breaks.
      const texts = Object.entries(finding).map(([name, field]) => [name, wordsOf(field)]);
      return Object.fromEntries(texts) as FactCheckFinding;
    });
}

export function readWebClaims(value: unknown): WebClaim[] {
  return listOf(value)
    .filter(isRecord)
    .map(({ claim, kind, tavilyQueryHint }) => ({
      claim: textOf(claim),
      kind: textOf(kind),
      tavilyQueryHint: textOf(tavilyQueryHint),
    }));
}

/**
 * Null unless the whole answer is one JSON object. What stands between sentences may be an example, and would pass for a
 * draft without any doubtful claim.
 */
export function readWholeObject(text: string): JsonRecord | null {
  const value = parseWholeJson(text);
  return isRecord(value) ? value : null;
}
