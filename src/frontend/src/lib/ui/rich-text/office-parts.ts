import { isSymbolFont, readStyleFont, readSymbols } from '#shared/texts/symbol-fonts.js';
import { countShownColumns } from '#shared/values/table-columns.js';
import { listTextNodes } from '../../markdown/list-nodes.js';

/** Office programs also copy what they show to nobody: hidden words, rows and columns. */
export function removeHiddenParts(body: HTMLElement): void {
  const isHidden = (element: HTMLElement) => element.hidden || element.style.display === 'none';
  for (const table of body.querySelectorAll('table')) {
    const columns = [...table.querySelectorAll('col')].filter((column) => column.closest('table') === table);
    const hidden = columns.flatMap((column) => Array(column.span).fill(isHidden(column)));
    if (hidden.includes(true)) removeColumns(table, hidden);
  }
  for (const element of body.querySelectorAll<HTMLElement>('[hidden], [style*="display" i]')) {
    // Some pages show a picture of a formula, and hide the formula itself.
    if (isHidden(element) && !element.querySelector('math')) element.remove();
  }
}

function removeColumns(table: HTMLTableElement, hidden: boolean[]): void {
  const rows = [...table.rows].map(({ cells }) => [...cells]);
  const spans = rows.map((cells) =>
    cells.map(({ colSpan, rowSpan }) => ({ columns: colSpan, rows: rowSpan })),
  );
  for (const [row, counts] of countShownColumns(spans, hidden).entries()) {
    for (const [place, count] of counts.entries()) {
      const cell = rows[row]![place]!;
      if (count === 0) cell.remove();
      else cell.colSpan = count;
    }
  }
}

/** What documents need around a table, and an editor does not. */
export function removeTableLayout(body: HTMLElement): void {
  // Shares of the width, which would be read as so many pixels.
  for (const column of body.querySelectorAll('col[width$="*"]')) column.removeAttribute('width');
  // An empty paragraph below: it would be one more each time that a text comes back.
  for (const gap of body.querySelectorAll('table + p')) {
    if (!gap.textContent.trim() && !gap.querySelector('img')) gap.remove();
  }
}

/** Without its font, an arrow would read "à". */
export function restoreSymbols(body: HTMLElement): void {
  if (!body.querySelector('[style*="wingdings" i], [style*="symbol" i], font[face]')) return;
  for (const text of listTextNodes(body)) {
    const styled = text.parentElement!.closest('[style*="font-family" i], [style*="font:" i], font[face]');
    const font = styled?.getAttribute('face') ?? readStyleFont(styled?.getAttribute('style') ?? '');
    if (isSymbolFont(font)) text.data = readSymbols(text.data, font!);
  }
}
