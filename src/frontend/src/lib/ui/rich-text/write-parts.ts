import type { Node } from '@tiptap/pm/model';
import { findOrigins } from './find-origins.js';
import { signOf, writeBlock, writeItem } from './markdown-writer.js';
import type { Passage } from './opened-text.js';

/**
 * A list or table of which the user has changed some items or rows, with all others to the letter. Null for other blocks,
 * and where a whole table has to be written anew.
 */
export function writeParts(node: Node, openedDoc: Node, passage: Passage): string | null {
  const old = openedDoc.child(passage.start);
  if (passage.parts.length === 0 || node.type !== old.type) return null;
  return node.type.name === 'table' ? writeRows(node, old, passage) : writeItems(node, old, passage);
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

function writeItems(list: Node, old: Node, { source, parts }: Passage): string {
  const [first, second] = parts.map((part) => Number.parseInt(part.source, 10)) as [number, number?];
  // Some write "1." before every item, and leave the counting to whoever reads them.
  const step = first === second ? 0 : 1;
  const [indent] = /^[ \t]*/.exec(source)!;
  return findOrigins(old, list)
    .map(({ place = -1, isUntouched }, index) => {
      const part = parts[place];
      const number = Number.isNaN(first) ? undefined : first + step * index;
      const isRight = number === undefined || Number.parseInt(part?.source ?? '', 10) === number;
      const text =
        isUntouched && isRight
          ? part!.source
          : writeItem(list.child(index), signOf(source), number).replace(/^(?=.)/gm, indent!);
      return text + (part?.gap || parts[0]!.gap || '\n');
    })
    .join('')
    .trimEnd();
}
