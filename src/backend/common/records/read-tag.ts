/** The value of the first `namespace:value` tag, in lower case. Imported memories carry tags in any letter case. */
export function readTag(tags: unknown, namespace: string): string | undefined {
  if (!Array.isArray(tags)) return undefined;
  const prefix = `${namespace}:`;
  const tag = tags.find((item) => typeof item === 'string' && item.toLowerCase().startsWith(prefix));
  return tag?.toLowerCase().split(':')[1];
}
