import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';

/** What a tool has answered, in the form that paths and conditions can look into. */
export function parseToolResult(rawResult: unknown): unknown {
  const isWrapped = isRecord(rawResult) && Object.keys(rawResult).join() === 'result';
  const result = isWrapped ? rawResult.result : rawResult;
  return typeof result === 'string' && !/^\s*[{[]/.test(result) ? result : parseMaybeJson(result);
}

/** Follows a path such as `$.items[0].id`; undefined where it leads nowhere. */
export function extractJsonPath(value: unknown, path: unknown): unknown {
  if (typeof path !== 'string' || !path.startsWith('$')) return undefined;
  const steps = path
    .slice(1)
    .replaceAll(/\[(\d+)\]/g, '.$1.')
    .split('.')
    .filter(Boolean);
  return steps.reduce(takeStep, value);
}

function takeStep(value: unknown, step: string): unknown {
  if (/^\d+$/.test(step)) return Array.isArray(value) ? value[Number(step)] : undefined;
  return typeof value === 'object' && value !== null && Object.hasOwn(value, step)
    ? (value as Record<string, unknown>)[step]
    : undefined;
}

/** Whether a condition holds, by the value that its path finds. Only texts, numbers, true, false and null can match. */
export function evaluateUntil(untilClause: unknown, pollResult: unknown): boolean {
  const { path, equals, in: values } = recordOf(untilClause);
  const found = extractJsonPath(pollResult, path);
  if (found === undefined || (typeof found === 'object' && found !== null)) return false;
  if (equals !== undefined) return found === equals;
  return Array.isArray(values) && values.includes(found);
}
