import { isRecord } from '../../../../../../shared/unknown-values.js';
import { recordIn, textIn, toText } from '../../../graph/node-fields.js';
import { parseMaybeJson } from './parse-maybe-json.js';

const LONGEST = 100;

/** What a tool's result comes to, on one line. */
export function summarizeToolResult(toolResult: unknown): string {
  if (toolResult === undefined || toolResult === 'Running…') return 'Running…';
  const result = parseMaybeJson(toolResult);
  if (Array.isArray(result)) return `Array (${result.length} items)`;
  if (!isRecord(result)) return String(result).slice(0, LONGEST);

  const { error, resultText, success, results, keystones } = result;
  if (error) return `Error: ${toText(error).slice(0, 80)}`;
  if (textIn(resultText)) return textIn(resultText).trim().split('\n')[0]!.slice(0, LONGEST);
  if (success) {
    const { content } = recordIn(result.keystone);
    return content ? `Success: ${toText(content).slice(0, 70)}` : 'Success';
  }
  if (Array.isArray(results)) return countOf(results.length, 'result');
  if (Array.isArray(keystones)) return countOf(keystones.length, 'keystone');
  return `{${Object.keys(result).length} fields}`;
}

export function countOf(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? '' : 's'}`;
}
