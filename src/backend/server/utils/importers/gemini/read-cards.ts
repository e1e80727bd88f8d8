import type { SourceFile } from '#base/archives/file-source.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { readEntries, readStart } from '../export-files.js';
import { type GeminiActivityEntry, toActivityEntry } from './activity-entry.js';
import { parseGeminiHtmlEntry } from './html-card.js';

/** A card of the activity page, or an entry of the JSON file that Google makes in its place. */
type Card = string | JsonRecord;

const CARD_START = '<div class="outer-cell';

/** Nothing for what is no record of activities. */
export async function* readCards(file: SourceFile): AsyncGenerator<Card> {
  if (!(await readStart(file)).startsWith('[')) return yield* readHtmlCards(file);
  for await (const entry of readEntries([file])) if (isRecord(entry) && textOf(entry.title)) yield entry;
}

/** Throws for a card that cannot be read. */
export function parseCard(card: Card): GeminiActivityEntry | undefined {
  return typeof card === 'string' ? parseGeminiHtmlEntry(card) : parseJsonEntry(card);
}

/** The first of the drafts is the answer that the user saw. */
function parseJsonEntry(entry: JsonRecord): GeminiActivityEntry | undefined {
  const { title, titleUrl, time, safeHtmlItem, attachedFiles } = entry;
  const milliseconds = Date.parse(textOf(time));
  if (Number.isNaN(milliseconds)) throw new Error(`"${time}" is no time that can be read`);
  const answerHtml = textOf(recordOf(listOf(safeHtmlItem)[0]).html);
  return toActivityEntry({
    timestamp: new Date(milliseconds).toISOString(),
    heading: textOf(title),
    answerHtml,
    html: answerHtml,
    link: textOf(titleUrl),
    attachedFiles: listOf(attachedFiles).map(textOf),
  });
}

async function* readHtmlCards(file: SourceFile): AsyncGenerator<string> {
  const chunks = (await file.open()).setEncoding('utf8');
  let text = '';
  let isInCard = false;
  for await (const chunk of chunks) {
    // The mark of a card may come in two chunks.
    const overlap = Math.max(0, text.length - CARD_START.length);
    text += chunk;
    for (let end = text.indexOf(CARD_START, overlap); end >= 0; end = text.indexOf(CARD_START)) {
      if (isInCard) yield text.slice(0, end);
      text = text.slice(end + CARD_START.length);
      isInCard = true;
    }
    if (!isInCard) text = text.slice(-CARD_START.length);
  }
  if (isInCard) yield text;
}
