import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/**
 * Sets a field of a profile by its dotted path, such as `core_profile.name`, and creates the objects on the way. Paths
 * may come from a model: only the record's own fields are followed, since `constructor.prototype` would lead to what
 * all objects share.
 */
export function setByPath(record: JsonRecord, path: string, value: unknown): void {
  const keys = path.split('.');
  const lastKey = keys.pop()!;
  let target = record;
  for (const key of keys) {
    const next = Object.hasOwn(target, key) ? target[key] : undefined;
    const child = recordOf(next);
    if (child !== next) setOwn(target, key, child);
    target = child;
  }
  setOwn(target, lastKey, value);
}

/** A plain assignment to `__proto__` would change what the object inherits. */
function setOwn(target: JsonRecord, key: string, value: unknown): void {
  Object.defineProperty(target, key, { value, writable: true, enumerable: true, configurable: true });
}
