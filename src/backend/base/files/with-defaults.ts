import { isRecord, type JsonRecord, listOf } from '#shared/values/unknown-values.js';

/**
 * A stored record as its type promises it. What an older version has left out, and what is of another kind than the default,
 * is as in `defaults`; where that is null, anything may stand. Fields that nobody here knows stay.
 */
export function withDefaults<Stored extends object>(record: JsonRecord, defaults: Stored): Stored {
  const whole: JsonRecord = { ...record };
  for (const [name, usual] of Object.entries(defaults)) {
    const value = record[name];
    if (usual === null) whole[name] = value ?? null;
    // Whoever alters the record must not alter the defaults.
    else if (kindOf(value) !== kindOf(usual)) whole[name] = structuredClone(usual);
  }
  // Each field is of the kind that its default has.
  return whole as Stored;
}

/** The same for each record of a stored list. One without an id gets one, or it could be neither opened nor deleted. */
export function listWithDefaults<Stored extends object>(list: unknown, defaults: Stored): Stored[] {
  return listOf(list)
    .filter(isRecord)
    .map((record, index) =>
      withDefaults(record, 'id' in defaults ? { ...defaults, id: `entry_${index + 1}` } : defaults),
    );
}

function kindOf(value: unknown): string {
  if (value === null) return 'null';
  return Array.isArray(value) ? 'list' : typeof value;
}
