import { recordOf } from '#shared/values/unknown-values.js';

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
