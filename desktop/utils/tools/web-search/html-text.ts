import { decodeHTML } from 'entities';

const BLOCKS =
  'address|article|aside|blockquote|br|div|dd|dl|dt|figure|footer|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|table|td|th|tr|ul';

// None of these patterns may run past the next "<": on a hostile page that would take for ever.
const HIDDEN = /<(script|style|template|noscript|svg)\b[^<>]*>|<!--/gi;
const BLOCK_TAG = new RegExp(`</?(?:${BLOCKS})\\b[^<>]*>`, 'gi');
const TAG = /<[!/?a-z][^<>]*>/gi;

/** The words of a page as a person would read them, a line for each block. */
export function toPlainText(html: string): string {
  return decodeHTML(dropHiddenParts(html).replace(BLOCK_TAG, '\n').replace(TAG, ''))
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter(Boolean)
    .join('\n');
}

/** What browsers do not show, with all that stands in it. */
function dropHiddenParts(html: string): string {
  const kept: string[] = [];
  let position = 0;
  for (const opening of html.matchAll(HIDDEN)) {
    if (opening.index < position) continue;
    kept.push(html.slice(position, opening.index));
    const end = findEnd(html, opening[1], opening.index);
    if (end < 0) return kept.join(' ');
    position = end;
  }
  kept.push(html.slice(position));
  return kept.join(' ');
}

function findEnd(html: string, name: string | undefined, from: number): number {
  const closing = name ? new RegExp(`</${name}\\b[^<>]*>`, 'gi') : /-->/g;
  closing.lastIndex = from;
  return closing.test(html) ? closing.lastIndex : -1;
}
