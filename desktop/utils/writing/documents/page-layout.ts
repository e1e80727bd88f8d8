import { escapeHtml } from '#shared/texts/escape-html.js';
import { findDirection } from '#shared/texts/text-direction.js';
import {
  createElement,
  findElements,
  isBlock,
  isElement,
  type PageElement,
  type PageNode,
  textOfElement,
} from '../../tools/web-pages/page-element.js';
import { type CellText, fitColumns, PICTURE_WORD } from './table-columns.js';

/** These only stand around other blocks. */
const GROUP = /^(?:div|section|article|aside|header|footer|main|nav|figure)$/;
const EMPTY = /^(?:br|col|hr|img)$/;

/** Tells of each block how it is read. A list, a table or a quote has one direction, which all that is in it shares. */
export function directBlocks(within: PageElement): void {
  for (const block of within.children.filter(isElement)) {
    if (GROUP.test(block.name)) directBlocks(block);
    else if (isBlock(block)) {
      const direction = block.name === 'pre' ? 'ltr' : findDirection(textOfElement(block));
      if (direction) block.attributes.set('dir', direction);
    }
  }
}

/** Gives the columns of tables that would not fit on a page what they need of it. */
export function fitTables(page: PageElement): void {
  for (const table of findElements(page, ({ name }) => name === 'table')) {
    const rows = findElements(table, ({ name }) => name === 'tr').map(({ children }) =>
      children.filter(isElement),
    );
    // Cells over several columns tell nothing about any of them.
    const measured = rows.filter((cells) => !cells.some(({ attributes }) => attributes.has('colspan')));
    const { shares, scale, isFull } = fitColumns(measured.map((cells) => cells.map(readCell)));
    if (!isFull) continue;
    table.attributes.set('style', `width: 100%; table-layout: fixed; font-size: ${toPercent(scale)}`);
    const columns = createElement('colgroup');
    columns.children = shares.map((share) => {
      const column = createElement('col');
      column.attributes.set('style', `width: ${toPercent(share)}`);
      return column;
    });
    table.children.unshift(columns);
  }
}

export function writeHtml(nodes: readonly PageNode[]): string {
  return nodes
    .map((node) => {
      if (!isElement(node)) return escapeHtml(node);
      const { name, attributes, children } = node;
      const written = Array.from(attributes, ([key, value]) => ` ${key}="${escapeHtml(value)}"`);
      const start = `<${name}${written.join('')}>`;
      return EMPTY.test(name) ? start : `${start}${writeHtml(children)}</${name}>`;
    })
    .join('');
}

function readCell(cell: PageElement): CellText {
  const holds = (names: RegExp) => findElements(cell, ({ name }) => names.test(name)).length > 0;
  return {
    text: `${holds(/^img$/) ? PICTURE_WORD : ''} ${textOfElement(cell)}`,
    isBold: holds(/^(?:b|strong)$/),
  };
}

function toPercent(share: number): string {
  return `${(share * 100).toFixed(1)}%`;
}
