import { listLines } from './texts.js';

const MAX_LISTED = 50;

/** Those whose title holds the words of the query, and how many are left out. */
export function listTitled(items, query = '', describe) {
  const word = query.trim().toLowerCase();
  const matching = items.filter(({ title }) => (title ?? '').toLowerCase().includes(word));
  const lines = matching.slice(0, MAX_LISTED).map(describe);
  if (matching.length > MAX_LISTED) lines.push(`${matching.length - MAX_LISTED} more: narrow it by "query".`);
  return listLines(lines, 'There are none.');
}
