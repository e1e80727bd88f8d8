import { isRecord, type JsonRecord, ownValue } from '#shared/values/unknown-values.js';

const INPUT = 'input.';

/**
 * The arguments of one tool call. A text that begins with "$" stands for a value: `$input.query` for what the user has
 * entered, `$runId` for what the run has found out. One that stands for nothing leaves the argument out.
 */
export function resolveArgTemplate(template: unknown, bindings: JsonRecord, inputArgs: JsonRecord): unknown {
  if (!template) return {};
  return isRecord(template) ? resolveRecord(template, bindings, inputArgs) : template;
}

function resolveRecord(template: JsonRecord, bindings: JsonRecord, inputArgs: JsonRecord): JsonRecord {
  const resolveValue = (value: unknown) => {
    if (isRecord(value)) return resolveRecord(value, bindings, inputArgs);
    if (typeof value !== 'string' || !value.startsWith('$')) return value;
    const name = value.slice(1);
    return name.startsWith(INPUT) ? ownValue(inputArgs, name.slice(INPUT.length)) : ownValue(bindings, name);
  };
  return Object.fromEntries(Object.entries(template).map(([key, value]) => [key, resolveValue(value)]));
}
