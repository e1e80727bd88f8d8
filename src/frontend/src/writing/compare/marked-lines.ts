import { replaceLinks } from '#shared/markdown/links.js';
import { hideEmphasis, hideTags, showLetters } from '#shared/markdown/plain-text.js';
import type { DiffHunk } from '../revisions/diff-hunks.js';

type LinePart = {
  text: string;
  /** Where the texts differ: the words that go, or those that come. */
  change?: { id: string; isNew: boolean };
};

type MarkedLine = {
  look: 'title' | 'heading' | 'item' | 'text';
  /** How many lists it stands in. */
  depth: number;
  parts: LinePart[];
};

/** Two drafts as one text that can be read, line by line, without the signs that only form it. */
export function toMarkedLines(hunks: readonly DiffHunk[]): MarkedLine[] {
  const lines: LinePart[][] = [[]];
  const write = (text: string, change?: LinePart['change']) => {
    for (const [index, words] of text.split(/\n+/).entries()) {
      if (index > 0) lines.push([]);
      if (words) lines.at(-1)!.push({ text: words, change });
    }
  };
  for (const hunk of hideInHunks(hunks)) {
    if (hunk.type === 'unchanged') {
      write(hunk.text);
    } else {
      write(hunk.original, { id: hunk.id, isNew: false });
      write(hunk.revised, { id: hunk.id, isNew: true });
    }
  }
  return lines.map(toLine).filter(({ parts }) => parts.length > 0);
}

/** A change may stand in the middle of a formula or of bold words, which then end in another hunk. */
function hideInHunks(hunks: readonly DiffHunk[]): DiffHunk[] {
  const readVersion = (version: 'original' | 'revised') => {
    const texts = hunks.map((hunk) => (hunk.type === 'unchanged' ? hunk.text : hunk[version]));
    const hidden = hideTags(hideEmphasis(texts.join('')));
    let place = 0;
    return texts.map(({ length }) => {
      place += length;
      return hidden.slice(place - length, place);
    });
  };
  const [originals, reviseds] = [readVersion('original'), readVersion('revised')];
  return hunks.map((hunk, index) =>
    hunk.type === 'unchanged'
      ? { ...hunk, text: reviseds[index]! }
      : { ...hunk, original: originals[index]!, revised: reviseds[index]! },
  );
}

function toLine(parts: LinePart[]): MarkedLine {
  const start = parts[0]?.text ?? '';
  const [sign = '', indent = '', mark = ''] = /^(\s*)(#{1,6}|[-*+>]|\d+[.)])(?=\s)/.exec(start) ?? [];
  const look =
    mark === '#' ? 'title' : mark.startsWith('#') ? 'heading' : /[-*+]/.test(mark) ? 'item' : 'text';
  // A number says something, other than the signs.
  const isNumber = /\d/.test(mark);
  const read = parts.map((part, index) => ({
    ...part,
    text: withoutSigns(index > 0 || isNumber ? part.text : start.slice(sign.length).trimStart()),
  }));
  return {
    look,
    depth: isNumber || look === 'item' ? 1 + Math.floor(indent.length / 2) : 0,
    parts: read.filter(({ text }) => text),
  };
}

function withoutSigns(text: string): string {
  // The line below the names of a table's columns.
  const words = text.replace(/^\|[\s|:-]+\|$/, '');
  const plain = replaceLinks(words, ({ isPicture, text }) => (isPicture ? `[${text || 'Picture'}]` : text));
  return showLetters(plain.replaceAll('`', ''));
}
