/** Replaces a passage that a model has quoted. Null unless it stands there exactly once: a guess could hit another one. */
export function replaceOnce(text: string, passage: unknown, replacement: unknown): string | null {
  if (typeof passage !== 'string' || typeof replacement !== 'string' || !passage.trim()) return null;
  const parts = text.split(passage);
  return parts.length === 2 ? parts.join(replacement) : null;
}
