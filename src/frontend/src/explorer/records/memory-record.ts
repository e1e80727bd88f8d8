/** The rest of the first tag that begins with `prefix`, such as "source:". */
export function tagValue(tags: readonly unknown[] | undefined, prefix: string): string | undefined {
  const tag = tags?.find((each): each is string => typeof each === 'string' && each.startsWith(prefix));
  return tag?.slice(prefix.length);
}

/** In the user's own short form; nothing for what is no time. */
export function formatDay(time: string | undefined): string {
  const date = new Date(time || Number.NaN);
  return Number.isNaN(date.getTime()) ? '' : date.toLocaleDateString();
}
