/** A text of a profile, empty when it is missing or something else. */
export function toText(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

export function toList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
