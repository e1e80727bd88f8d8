import { countOf } from '#lib/words/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { recordIn, textIn, toText } from '../../../graph/node-fields.js';
import { parseMaybeJson } from './parse-maybe-json.js';

const LONGEST = 100;

/** What a tool's result comes to, on one line. */
export function summarizeToolResult(toolResult: unknown): string {
  if (toolResult === undefined || toolResult === 'Running…') return 'Running…';
  const result = parseMaybeJson(toolResult);
  if (Array.isArray(result)) return `Array (${result.length} items)`;
  if (!isRecord(result)) return cutText(String(result), LONGEST);

  const { error, resultText, success, results, keystones } = result;
  if (error) return `Error: ${cutText(toText(error), 80)}`;
  if (textIn(resultText)) return cutText(textIn(resultText).trim().split('\n')[0]!, LONGEST);
  if (success) {
    const { content } = recordIn(result.keystone);
    return content ? `Success: ${cutText(toText(content), 70)}` : 'Success';
  }
  if (Array.isArray(results)) return countOf(results.length, 'result');
  if (Array.isArray(keystones)) return countOf(keystones.length, 'keystone');
  return `{${Object.keys(result).length} fields}`;
}
