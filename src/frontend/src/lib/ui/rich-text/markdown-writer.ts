import type { Node } from '@tiptap/pm/model';
import { TableMap } from '@tiptap/pm/tables';
import { showFormulas } from '#shared/markdown/formulas.js';
import { EMPTY_LINE, isSpace } from './empty-lines.js';
import { writeInline } from './markdown-inline.js';

const ALIGNMENTS: Record<string, string> = { left: ':---', right: '---:', center: ':---:' };

/** What would make a line the start of a list, a heading, a quote, code or a table. */
const LINE_START =
  /^(?:(\d{1,9})(?=[.)](?:\s|$))|(?=[-+*](?:\s|$)|#{1,6}[ \t]|>|~~~|=+ *$|(?=[|: \t]*-)[|: \t-]*$))/gm;

export type WrittenBlock = { node: Node; text: string };

/** The document as people write Markdown, with as few escaped signs as it can do with. */
export function writeMarkdown(doc: Node): string {
  return writeBlocks(doc);
}

function writeBlocks(parent: Node): string {
  return writeChildren(parent)
    .map(({ text }) => text)
    .join('\n\n');
}

/** The blocks within a node as Markdown, without those that have no text and part none. */
function writeChildren(parent: Node): WrittenBlock[] {
  const written: WrittenBlock[] = [];
  for (const [index, node] of parent.children.entries()) {
    const text = isSpace(parent, index) ? EMPTY_LINE : writeBlock(node, written.at(-1));
    if (text) written.push({ node, text });
  }
  return written;
}

export function writeBlock(node: Node, previous?: WrittenBlock): string {
  switch (node.type.name) {
    case 'heading': {
      const text = showFormulas(writeLine(node).replace(/(?<=^|\s)(?=#+$)/, '\\'));
      return text && `${'#'.repeat(node.attrs.level)} ${text}`;
    }
    case 'bulletList':
    case 'taskList':
    case 'orderedList':
      return writeList(node, previous);
    case 'blockquote':
      return writeBlocks(node).replace(/^(?=(.?))/gm, (_start, first) => (first ? '> ' : '>'));
    case 'codeBlock':
      return writeCode(node);
    case 'asWrittenBlock':
      return node.textContent;
    case 'horizontalRule':
      return '---';
    case 'table':
      return showFormulas(writeTable(node));
    default:
      return showFormulas(
        writeInline(node.children)
          .replace(/^[ \t]+|[ \t\u00a0]+$/gm, '')
          .replace(/^\n+|\s+$/g, '')
          // An empty line would begin another paragraph.
          .replace(/\n(?=\n)/g, '<br>')
          .replace(LINE_START, '$1\\'),
      );
  }
}

function writeList(list: Node, previous: WrittenBlock | undefined): string {
  const [usual, other] = isOrdered(list) ? '.)' : '-*';
  const sign = previous && isSameList(list, previous) && signOf(previous.text) === usual ? other! : usual!;
  return list.children
    .map((item, index) => writeItem(item, sign, isOrdered(list) ? list.attrs.start + index : undefined))
    .join('\n');
}

/** Lists that follow each other are told apart by their signs only. */
export function isSameList(list: Node, { node }: WrittenBlock): boolean {
  return isOrdered(list) !== undefined && isOrdered(list) === isOrdered(node);
}

/** What stands before the items of a list, or behind their numbers. */
export function signOf(list: string): string {
  return /^\s*\d*(.)/.exec(list)![1]!;
}

export function writeItem(item: Node, sign: string, number?: number): string {
  const lead = `${number ?? ''}${sign} `;
  const box = item.type.name === 'taskItem' ? (item.attrs.checked ? '[x] ' : '[ ] ') : '';
  const text = writeContent(item).replace(/\n(?=.)/g, `\n${' '.repeat(lead.length)}`);
  return (lead + box + text).trimEnd();
}

/** Whether a list has numbers; undefined for other blocks. */
function isOrdered({ type }: Node): boolean | undefined {
  if (type.name === 'orderedList') return true;
  return type.name === 'bulletList' || type.name === 'taskList' ? false : undefined;
}

function writeContent(item: Node): string {
  return writeChildren(item)
    .map(({ node, text }, index) => {
      // A list may follow directly, unless its beginning would be read as text, or underline it.
      const isList = isOrdered(node) !== undefined && (node.attrs.start ?? 1) === 1;
      const isTight = index === 1 && isList && !/^\S+(?:\n|$)/.test(text);
      return (index ? (isTight ? '\n' : '\n\n') : '') + text;
    })
    .join('');
}

function writeCode({ textContent, attrs }: Node): string {
  const longest = Math.max(2, ...[...textContent.matchAll(/`+/g)].map(([ticks]) => ticks.length));
  const fence = '`'.repeat(longest + 1);
  return `${fence}${attrs.language ?? ''}\n${textContent}\n${fence}`;
}

function writeTable(table: Node): string {
  const { width, height, map } = TableMap.get(table);
  const rows = Array.from({ length: height }, (_, row) =>
    Array.from({ length: width }, (_, column) => {
      const position = row * width + column;
      // A cell that reaches over several places is written in its first.
      const isRest =
        (column > 0 && map[position] === map[position - 1]) || map[position] === map[position - width];
      return isRest ? '' : writeCell(table.nodeAt(map[position]!)!);
    }),
  );
  const rule = Array.from({ length: width }, (_, column) => {
    const places = map.filter((_, place) => place % width === column);
    return ALIGNMENTS[findAlignment(places.map((place) => table.nodeAt(place)!))] ?? '---';
  });
  const [head, ...body] = rows;
  return [head!, rule, ...body].map((cells) => `| ${cells.join(' | ')} |`).join('\n');
}

/** How most cells of a column are aligned: its title often stands in another way than the prices below it. */
function findAlignment(cells: Node[]): string {
  const counts = new Map<string, number>();
  for (const { attrs } of cells) {
    const align = attrs.align ?? '';
    counts.set(align, (counts.get(align) ?? 0) + 1);
  }
  return [...counts].reduce((most, next) =>
    next[1] > most[1] || (next[1] === most[1] && !most[0]) ? next : most,
  )[0];
}

function writeCell(cell: Node): string {
  const blocks = cell.children.map((node) => (node.isTextblock ? writeLine(node) : writeBlock(node)));
  const lines = blocks.filter((text, index) => text || isSpace(cell, index));
  return lines.join('<br>').replace(/\n+/g, '<br>').replace(/\|/g, '\\|');
}

function writeLine(node: Node): string {
  // No formula reaches across a tag.
  return writeInline(node.children, '`')
    .trim()
    .replace(/(?<![^\S\n])[^\S\n]*\n[^\S\n]*/g, '<br>');
}
