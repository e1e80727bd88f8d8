/** The rest of the first tag that begins with `prefix`, such as "source:". */
export function tagValue(tags: readonly unknown[] | undefined, prefix: string): string | undefined {
  const tag = tags?.find((each): each is string => typeof each === 'string' && each.startsWith(prefix));
  return tag?.slice(prefix.length);
}
