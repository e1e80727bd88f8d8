import type { Node } from '@tiptap/pm/model';
import { findOrigins } from './find-origins.js';
import { signOf, writeBlock, writeItem } from './markdown-writer.js';
import { type OpenedText, openMarkdown, type Part, type Passage } from './opened-text.js';

type WriteDocument = (doc: Node, opened: OpenedText) => string;

const ITEM_LEAD = /^([ \t]*(?:[-+*]|\d+[.)])[ \t]+)(?:\[[ x]\][ \t]+)?/i;

/**
 * A list or table of which the user has changed some items or rows, with all others to the letter. Null for other blocks,
 * and where a whole table has to be written anew.
 */
export function writeParts(
  node: Node,
  openedDoc: Node,
  passage: Passage,
  writeDocument: WriteDocument,
): string | null {
  const old = openedDoc.child(passage.start);
  if (passage.parts.length === 0 || node.type !== old.type) return null;
  return node.type.name === 'table'
    ? writeRows(node, old, passage)
    : writeItems(node, old, passage, writeDocument);
}

function writeRows(table: Node, old: Node, { parts }: Passage): string | null {
  const origins = findOrigins(old, table);
  // The line below the titles has a place for each column.
  if (origins[0]!.place !== 0 || table.child(0).childCount !== old.child(0).childCount) return null;
  const [titles, , ...rows] = writeBlock(table).split('\n');
  return origins
    .map(({ place = -1, isUntouched }, index) => {
      const part = parts[place];
      return (isUntouched ? part!.source : [titles, ...rows][index]) + (part?.gap || '\n');
    })
    .join('')
    .trimEnd();
}

function writeItems(list: Node, old: Node, { source, parts }: Passage, writeDocument: WriteDocument): string {
  const [first, second] = parts.map((part) => Number.parseInt(part.source, 10)) as [number, number?];
  // Some write "1." before every item, and leave the counting to whoever reads them.
  const step = first === second ? 0 : 1;
  const [indent] = /^[ \t]*/.exec(source)!;
  return findOrigins(old, list)
    .map(({ place = -1, isUntouched }, index) => {
      const part = parts[place];
      const number = Number.isNaN(first) ? undefined : first + step * index;
      const isRight = number === undefined || Number.parseInt(part?.source ?? '', 10) === number;
      const item = list.child(index);
      const kept =
        !part || !isRight ? null : isUntouched ? part.source : rewriteItem(item, old.child(place), part);
      const text = kept ?? writeItem(item, signOf(source), number).replace(/^(?=.)/gm, indent!);
      return text + (part?.gap || parts[0]!.gap || '\n');
    })
    .join('')
    .trimEnd();

  /** An item often holds a list of its own, of which only one line has changed. */
  function rewriteItem(item: Node, before: Node, { source }: Part): string | null {
    const [lead = '', sign = ''] = ITEM_LEAD.exec(source) ?? [];
    const toContent = (text: string) =>
      text.slice(lead.length).replaceAll(`\n${' '.repeat(sign.length)}`, '\n');
    const toItem = (content: string) => lead + content.replace(/\n(?=.)/g, `\n${' '.repeat(sign.length)}`);
    const opened = openMarkdown(item.type.schema, toContent(source));
    const isLikeBefore =
      item.sameMarkup(before) &&
      item.childCount === before.childCount &&
      item.children.every((child, place) => child.sameMarkup(before.child(place)));
    // Lines that stand further left than the item's text belong to it, too, and could not be told apart.
    if (!isLikeBefore || !opened.doc.content.eq(before.content) || toItem(toContent(source)) !== source)
      return null;
    return toItem(writeDocument(opened.doc.copy(item.content), opened)).trimEnd();
  }
}
