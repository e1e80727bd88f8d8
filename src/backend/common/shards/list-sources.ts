const SOURCE_PREFIX = 'source:';

/** Where memories come from, as their tags tell it, each with a capital letter. */
export function listSources(tags: Iterable<string>): string[] {
  const names = [...tags]
    .filter((tag) => tag.startsWith(SOURCE_PREFIX))
    .map((tag) => tag.slice(SOURCE_PREFIX.length))
    .map((name) => name.charAt(0).toUpperCase() + name.slice(1));
  return [...new Set(names)];
}
