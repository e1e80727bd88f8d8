import { writeForOthers } from './for-other-programs.js';
import { listTextNodes } from './list-nodes.js';

/** What a part says, where all else is how it looks here. */
const KEPT = new Set(['align', 'alt', 'colspan', 'dir', 'href', 'rowspan', 'src', 'start']);
/** Looks that say something: a title, and what no longer holds. */
const MEANING = [
  ['p.font-bold', 'strong'],
  ['.line-through:not(del, s)', 's'],
] as const;
/** What is there to be pressed, or for screen readers. */
const NO_TEXT = 'button:not(.select-text), input, select, textarea, svg, .sr-only, .select-none';
/** Words within one of these take it along. Those within a paragraph, an entry or a cell are only words. */
const FORMS = 'a, code, em, ol, s, strong, sub, sup, table, tbody, thead, tr, ul, [data-written=table]';

/**
 * Browsers copy and drag a passage with its looks: light letters on a dark ground, which nobody could read in a letter.
 * Editors write their own texts.
 */
export function watchCopies(): void {
  document.addEventListener('copy', (event) => {
    const { target, clipboardData, defaultPrevented } = event;
    const isField =
      target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'));
    if (!defaultPrevented && !isField && writePassage(clipboardData)) event.preventDefault();
  });
  document.addEventListener('dragstart', ({ target, dataTransfer }) => {
    // Links, pictures and cards say themselves what they are, and so do editors, also where nobody may write.
    if (target instanceof Text && !target.parentElement?.closest('.ProseMirror')) writePassage(dataTransfer);
  });
}

function writePassage(data: DataTransfer | null): boolean {
  const selection = getSelection();
  if (!data || !selection || selection.isCollapsed) return false;
  const passage = readPassage(selection.getRangeAt(0));
  if (!passage.textContent.trim()) return false;
  data.setData('text/html', passage.innerHTML);
  data.setData('text/plain', selection.toString());
  return true;
}

function readPassage(range: Range): HTMLElement {
  const passage = document.createElement('div');
  passage.append(range.cloneContents());
  const { commonAncestorContainer: place } = range;
  let around = place instanceof Element ? place : place.parentElement;
  for (; around?.matches(FORMS); around = around.parentElement) {
    const form = around.cloneNode() as Element;
    form.append(...passage.childNodes);
    passage.append(form);
  }
  for (const part of passage.querySelectorAll(NO_TEXT)) part.remove();
  for (const button of passage.querySelectorAll('button')) button.replaceWith(...button.childNodes);
  // Elsewhere, the rows of a screen would get numbers.
  for (const rows of passage.querySelectorAll('ol:not(.list-decimal), ul:not(.list-disc)')) {
    for (const row of rows.querySelectorAll(':scope > li')) rename(row, 'div');
    rename(rows, 'div');
  }
  restoreWrittenParts(passage);
  for (const [look, name] of MEANING) {
    for (const part of passage.querySelectorAll(look)) {
      const words = document.createElement(name);
      words.append(...part.childNodes);
      part.append(words);
    }
  }
  keepLineBreaks(passage);
  for (const element of passage.querySelectorAll('*')) {
    const isCode = element.matches('pre > code');
    for (const name of element.getAttributeNames()) {
      if (!KEPT.has(name) && !(isCode && name === 'class')) element.removeAttribute(name);
    }
  }
  // With its whole address.
  for (const image of passage.querySelectorAll('img')) image.setAttribute('src', image.src);
  writeForOthers(passage);
  return passage;
}

/** Answers show tables and code line by line, with all their signs. This makes one part of them again. */
function restoreWrittenParts(passage: HTMLElement): void {
  for (const first of passage.querySelectorAll<HTMLElement>('[data-written]')) {
    // This line has already gone into the part above.
    if (!passage.contains(first)) continue;
    const { written } = first.dataset;
    const lines: Element[] = [first];
    while (first.nextElementSibling?.matches(`[data-written="${written}"]`)) {
      lines.push(first.nextElementSibling);
      first.nextElementSibling.remove();
    }
    first.replaceWith(written === 'table' ? buildTable(lines) : buildCode(lines));
  }
}

function buildTable(lines: Element[]): HTMLElement {
  const table = document.createElement('table');
  const rule = lines.findIndex(({ textContent }) => /^[\s|:-]*-[\s|:-]*$/.test(textContent));
  const columns = lines[rule]?.textContent.split('|').slice(1) ?? [];
  for (const [index, line] of lines.entries()) {
    if (index === rule) continue;
    const row = table.insertRow();
    for (const [column, content] of [...line.children].entries()) {
      for (const sign of content.querySelectorAll('[data-sign]')) sign.remove();
      const cell = document.createElement(index < rule ? 'th' : 'td');
      const [, start, end] = /^\s*(:?)-+(:?)\s*$/.exec(columns[column] ?? '') ?? [];
      if (end) cell.align = start ? 'center' : 'right';
      cell.append(...content.childNodes);
      row.append(cell);
    }
  }
  return table;
}

function buildCode(lines: Element[]): HTMLElement {
  const texts = lines.map(({ textContent }) => textContent);
  const language = /^\s*```\s*(\S+)/.exec(texts[0]!)?.[1];
  const code = document.createElement('code');
  if (language) code.className = `language-${language}`;
  code.textContent = texts.filter((text) => !/^\s*```/.test(text)).join('\n');
  const block = document.createElement('pre');
  block.append(code);
  return block;
}

/** Texts that people have typed are shown with their lines. */
function keepLineBreaks(passage: HTMLElement): void {
  for (const text of listTextNodes(passage)) {
    if (!text.data.includes('\n') || text.parentElement!.closest('pre')) continue;
    const lines = text.data.split('\n');
    text.replaceWith(
      ...lines.flatMap((line, index) => (index ? [document.createElement('br'), line] : [line])),
    );
  }
}

function rename(element: Element, name: string): void {
  const renamed = document.createElement(name);
  renamed.append(...element.childNodes);
  element.replaceWith(renamed);
}
