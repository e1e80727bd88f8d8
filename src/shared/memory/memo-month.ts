/** The month that a memo of old memories sums up, such as 2026-05. Its own time is only some moment within it. */
export function monthOfMemo(tags: readonly string[] = []): string | undefined {
  return tags.map((tag) => /^consolidated:(\d{4}-\d\d):/.exec(tag)?.[1]).find(Boolean);
}
