/*
 * Turns a copied part of a document into plain text. Wrappers around a few words are taken off
 * first; then `writeBlocks` and `writeBlock` call each other down to the blocks that hold text,
 * and `joinStruck` goes over the whole result.
 */
import type { Fragment, Node, Slice } from '@tiptap/pm/model';
import { joinStruck, writeForm } from '#shared/texts/letter-forms.js';
import { DONE_SIGN, OPEN_SIGN } from '#shared/texts/task-signs.js';

/** What programs get that take no formats, such as a form or a plain mail. */
export function writeCopiedText({ content, openStart, openEnd }: Slice): string {
  // A few words out of a list or a table are neither.
  let part = content;
  // Words within one bullet are open 3 deep: list, item, paragraph. Two rounds leave the
  // paragraph, so no "- " is written. With two items the loop breaks at once and the signs stay.
  for (let depth = Math.min(openStart, openEnd); depth > 1; depth -= 1) {
    if (part.childCount !== 1 || part.firstChild!.childCount !== 1) break;
    part = part.firstChild!.content;
  }
  return joinStruck(writeBlocks(part));
}

function writeBlocks({ content }: Fragment): string {
  // Selected cells come without their table.
  const gap = content[0]?.type.name === 'tableRow' ? '\n' : '\n\n';
  // Empty blocks are dropped, or they would double the gap.
  return content.map(writeBlock).filter(Boolean).join(gap);
}

function writeBlock(block: Node): string {
  const { content } = block.content;
  if (block.isTextblock) return content.reduce(addInline, '');
  switch (block.type.name) {
    case 'taskList':
      return content
        .map((item) => writeItem(item, `${item.attrs.checked ? DONE_SIGN : OPEN_SIGN} `))
        .join('\n');
    case 'bulletList':
      return content.map((item) => writeItem(item, '- ')).join('\n');
    case 'orderedList':
      return content
        .map((item, index) => writeItem(item, `${Number(block.attrs.start ?? 1) + index}. `))
        .join('\n');
    case 'tableRow':
      // Tabs part cells and line breaks part rows, so neither may remain within a cell.
      return content.map((cell) => writeBlocks(cell.content).replace(/\s+/g, ' ')).join('\t');
    case 'horizontalRule':
      return '---';
    default:
      return writeBlocks(block.content);
  }
}

function addInline(before: string, { type, text = '', marks }: Node): string {
  if (type.name === 'hardBreak') return `${before}\n`;
  const isIn = (name: string) => marks.some((mark) => mark.type.name === name);
  const shift = isIn('sup') ? 'raised' : isIn('sub') ? 'lowered' : undefined;
  return before + writeForm(text, { shift, isStruck: isIn('strike') }, before);
}

function writeItem(item: Node, sign: string): string {
  const lines = item.content.content.map(writeBlock).join('\n');
  // Further lines line up behind the sign: after "10. " they get four blanks, which also indents
  // nested lists.
  return sign + lines.replaceAll('\n', `\n${' '.repeat(sign.length)}`);
}
