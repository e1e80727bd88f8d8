import { type GeminiActivityEntry, toActivityEntry, toFileName } from './activity-entry.js';
import { splitAtTime } from './card-time.js';
import { decodeHtmlEntities } from './html-text.js';

const LEFT_CELL = /<div class="content-cell[^"<]*mdl-typography--body-1">/;
const RIGHT_CELL = /<div class="content-cell[^"<]*mdl-typography--text-right">/;

/** "Attached 2 files." and, one in each line, "-  <a href="chart-5e2a.png">chart.png</a>" */
const FILES_NOTE =
  /^(?:Attached \d+ files?\.|\d+ Datei(?:en)? angehängt\.|\d+ 個のファイルを添付しました。)\s*$/;
const FILE_LINK = /^-.*<a\s[^<>]*href="(?!https?:)([^"]*)"/;

/** Reads a card of the activity page. Throws when it is built in another way or its time is unknown. */
export function parseGeminiHtmlEntry(card: string): GeminiActivityEntry | undefined {
  const left = LEFT_CELL.exec(card);
  const right = RIGHT_CELL.exec(card);
  if (!left || !right) throw new Error('The card has an unknown layout');
  const cell = card.slice(left.index + left[0].length, right.index);
  const { before, timestamp, after } = splitAtTime(cell);
  const lines = before.split(/\n?<br\s*\/?>\n?/i);
  return toActivityEntry({
    timestamp,
    heading: decodeHtmlEntities(lines.slice(0, findFiles(lines)).join('\n')),
    answerHtml: after,
    html: card,
    link: card.slice(right.index),
    attachedFiles: lines.flatMap((line) => FILE_LINK.exec(line)?.[1] ?? []).map(toFileName),
  });
}

/** Where the prompt ends and the list of its files begins. */
function findFiles(lines: string[]): number {
  const firstLink = lines.findIndex((line) => FILE_LINK.test(line));
  const note = lines.findLastIndex((line) => FILES_NOTE.test(line));
  if (note >= 0 && lines[note + 1]?.startsWith('-')) return note;
  return firstLink > 0 ? firstLink - 1 : lines.length;
}
