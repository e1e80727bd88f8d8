/*
 * Boils a tool's result down to a short text. JSON text is parsed first, then a record is tested
 * for an error, a text, success and lists, in that order, with its number of fields as the last
 * resort.
 */
import { countOf } from '#lib/words/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';

const LONGEST = 100;

/** What a tool's result comes to, on one line. */
export function summarizeToolResult(toolResult: unknown): string {
  if (toolResult === undefined || toolResult === 'Running…') return 'Running…';
  const result = parseMaybeJson(toolResult);
  if (Array.isArray(result)) return `Array (${result.length} items)`;
  if (!isRecord(result)) return cutText(String(result), LONGEST);

  const { error, resultText, success, results, keystones } = result;
  if (error) return `Error: ${cutText(toText(error), 80)}`;
  // Trimmed before the split, so that leading blank lines do not leave the summary empty.
  if (textOf(resultText)) return cutText(textOf(resultText).trim().split('\n')[0]!, LONGEST);
  // Any truthy value will do here, while the full view asks for exactly true.
  if (success) {
    const { content } = recordOf(result.keystone);
    return content ? `Success: ${cutText(toText(content), 70)}` : 'Success';
  }
  if (Array.isArray(results)) return countOf(results.length, 'result');
  if (Array.isArray(keystones)) return countOf(keystones.length, 'keystone');
  return `{${Object.keys(result).length} fields}`;
}
