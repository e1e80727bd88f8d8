import { parseInlineRuns } from '../../writing/docx-export/inline-runs.js';
import type { DocxBlock } from '../../writing/docx-export/write-docx.js';

const HEADING = /^(#{1,3})\s+(.+)$/;
const ITEM = /^\s*(?:[-*+]|(\d+)\.)\s+(.*)$/;

/** The paragraphs of a bio's Word document. Blank lines part them. */
export function toWordBlocks(draft: string): DocxBlock[] {
  const blocks: DocxBlock[] = [];
  let list = 0;

  function addItem(number: string | undefined, text: string): void {
    const runs = readRuns(text);
    if (number === undefined) return void blocks.push({ type: 'bullet', runs });
    // The items of one list may have blank lines between them.
    if (Number(number) === 1 && blocks.at(-1)?.type !== 'number') list += 1;
    blocks.push({ type: 'number', list, runs });
  }

  for (const part of draft.split(/\n\s*\n/)) {
    const text = part.trim();
    const [, signs, title] = HEADING.exec(text) ?? [];
    const items = text.split('\n').map((line) => ITEM.exec(line));
    if (signs) blocks.push({ type: 'heading', level: signs.length as 1 | 2 | 3, runs: readRuns(title!) });
    else if (items.every((item) => item !== null)) {
      for (const [, number, item] of items) addItem(number, item!);
    } else if (text) blocks.push({ type: 'paragraph', runs: readRuns(text) });
  }
  // Without any paragraph it would be no valid document.
  return blocks.length > 0 ? blocks : [{ type: 'paragraph', runs: [{ text: '' }] }];
}

function readRuns(text: string) {
  return parseInlineRuns(text.replace(/\s+/g, ' ').trim(), { readsUnderscores: true });
}
