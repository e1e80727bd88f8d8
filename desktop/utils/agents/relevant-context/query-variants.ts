/** The query, and shorter forms that find what names only a part of it. */
export function expandQuery(query: string): string[] {
  const words = query
    .replace(/[^\p{L}\p{M}\p{N}\s_-]/gu, ' ')
    .split(/\s+/)
    .filter((word) => word.length > 2);
  const variants = [
    query,
    ...(words.length >= 3 ? [words.slice(0, 3).join(' ')] : []),
    ...(words.length >= 5 ? [words.slice(-3).join(' ')] : []),
  ];
  return [...new Set(variants)].slice(0, 3);
}

const KEYSTONE_STOP_WORDS = new Set(
  (
    'the and are but not for you all any can had has may now out use his her him she who did too how why our one two ' +
    'get what when with this that have from they them your into will been were just than then said such some only over ' +
    'much most many very also even where while which these those their there about would could should still really'
  ).split(' '),
);

/** What a keystone must hold one of. A query of common words alone is taken as it is. */
export function readKeystoneTokens(query: string): string[] {
  const words = query
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length > 2);
  const telling = words.filter((word) => !KEYSTONE_STOP_WORDS.has(word));
  return telling.length > 0 ? telling : words;
}
