import { hideFormulas, showFormulas } from '#shared/markdown/formulas.js';
import { canStartList, isNextNumber, showLeadingNumber } from '#shared/markdown/list-numbers.js';

export type MarkdownBlock =
  | { kind: 'bullets'; items: string[] }
  | { kind: 'numbers'; items: string[] /** As written. */; first: number; last: number }
  /** Shown as written, line by line. */
  | { kind: 'code' | 'table'; lines: string[] }
  | { kind: 'quote'; quoted: string[] }
  | { kind: 'rule' }
  | { kind: 'heading' | 'paragraph'; text: string };

const BULLET = /^\s*[-*]\s+/;
const NUMBER = /^\s*(\d+)\.\s+/;
const HEADING = /^\s*#+\s+/;
const TABLE_ROW = /^\s*\|/;
const QUOTE = /^\s*>\s?/;
const RULE = /^\s*(?:-{3,}|\*{3,}|_{3,})\s*$/;
/** A line that begins or ends code. */
export const FENCE = /^[ \t]*```[^`\n]*$/;
const SECTION_END = new RegExp(`\\n\\n|${FENCE.source}`, 'gm');
const SECTION_LENGTH = 4000;
/** Enough of them to tell a list from a date. */
const LIST_START_LINES = 5;

/**
 * Every line is a block of its own, but for lists, quotes, tables and code, which hold all lines that follow each other.
 * Formulas are hidden in all but code, until their line is formatted: they may reach over several.
 */
export function readMarkdownBlocks(text: string): MarkdownBlock[] {
  const blocks: MarkdownBlock[] = [];
  let isAfterBlank = false;
  let isCode = false;

  function addWritten(kind: 'code' | 'table', line: string, isFirst: boolean): void {
    const previous = blocks.at(-1);
    if (previous?.kind === kind && !isFirst) previous.lines.push(line);
    else blocks.push({ kind, lines: [line] });
  }

  const lines = hideFormulas(text).split(/\r?\n/);
  for (const [index, line] of lines.entries()) {
    const isFence = FENCE.test(line);
    if (isCode || isFence) {
      addWritten('code', showFormulas(line), !isCode);
      if (isFence) isCode = !isCode;
      isAfterBlank = false;
      continue;
    }
    if (!line.trim()) {
      isAfterBlank = true;
      continue;
    }
    const previous = blocks.at(-1);
    const number = Number(NUMBER.exec(line)?.[1] ?? Number.NaN);
    if (BULLET.test(line)) {
      const item = line.replace(BULLET, '');
      if (previous?.kind === 'bullets' && !isAfterBlank) previous.items.push(item);
      else blocks.push({ kind: 'bullets', items: [item] });
    } else if (previous?.kind === 'numbers' && !isAfterBlank && goesOn(previous, number)) {
      previous.items.push(line.replace(NUMBER, ''));
      previous.last = number;
    } else if (number >= 0 && canStartList(lines.slice(index, index + LIST_START_LINES).join('\n'))) {
      // After a blank line, too, a list goes on with its own number: "take number 3" must still mean the third.
      blocks.push({ kind: 'numbers', items: [line.replace(NUMBER, '')], first: number, last: number });
    } else if (TABLE_ROW.test(line)) {
      addWritten('table', line, isAfterBlank);
    } else if (QUOTE.test(line)) {
      const quoted = line.replace(QUOTE, '');
      if (previous?.kind === 'quote' && !isAfterBlank) previous.quoted.push(quoted);
      else blocks.push({ kind: 'quote', quoted: [quoted] });
    } else if (RULE.test(line)) {
      blocks.push({ kind: 'rule' });
    } else if (HEADING.test(line)) {
      blocks.push({ kind: 'heading', text: line.replace(HEADING, '') });
    } else {
      blocks.push({ kind: 'paragraph', text: showLeadingNumber(line) });
    }
    isAfterBlank = false;
  }
  return blocks;
}

function goesOn(
  { items, first, last }: Extract<MarkdownBlock, { kind: 'numbers' }>,
  number: number,
): boolean {
  return isNextNumber({ first, last, count: items.length }, number);
}

/** Parts of a long text that can be read apart from each other. They end at blank lines outside of code. */
export function splitSections(text: string): string[] {
  const sections: string[] = [];
  let start = 0;
  let isCode = false;
  for (const { 0: found, index } of text.matchAll(SECTION_END)) {
    const end = index + found.length;
    if (found !== '\n\n') isCode = !isCode;
    else if (!isCode && end - start > SECTION_LENGTH) {
      sections.push(text.slice(start, end));
      start = end;
    }
  }
  return [...sections, text.slice(start)];
}
