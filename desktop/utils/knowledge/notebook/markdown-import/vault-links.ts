import { splitAtCode } from '#shared/texts/split-at-code.js';
import { PICTURE_NAME } from '#shared/values/picture-type.js';
import { ATTACHED } from './markdown-files.js';

/** "[[Boats/Canoe#Varnish|the boat]]", and with a "!" what is shown in its place. Within a table, the bar is escaped. */
const VAULT_LINK = /(!?)\[\[([^[\]|\n]+?)(?:\\?\|([^[\]\n]*))?\]\]/g;
/** Behind a picture stands its size, also after a name. */
const SIZE = /(?:^|\\?\|)\s*\d+(?:x\d+)?\s*$/;

/** Puts the links by which notes of a vault name each other into the form that all programs read. */
export function writePlainLinks(markdown: string): string {
  if (!markdown.includes('[[')) return markdown;
  return splitAtCode(markdown)
    .map(({ text, isCode }) => (isCode ? text : text.replace(VAULT_LINK, writePlainLink)))
    .join('');
}

function writePlainLink(_link: string, mark: string, target: string, name = ''): string {
  const path = target.split('#', 1)[0]!.trim();
  if (mark && PICTURE_NAME.test(path)) return `![${name.replace(SIZE, '')}](<${encodeURI(path)}>)`;
  // One without a path leads to a heading of its own page.
  if (!path) return name || target.slice(1);
  // Notes are named without their ending, and a date in a name looks like one.
  const isFile = [PICTURE_NAME, ATTACHED, /\.md$/i].some((ending) => ending.test(path));
  return `[${name || target.trim()}](<${encodeURI(isFile ? path : `${path}.md`)}>)`;
}
