import { countOf } from '#lib/words/count-of.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { type IngestedDocumentEntry, titleOfSource } from '#shared/imports/ingested-documents.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { localDay, toDate } from '#shared/values/local-day.js';

const PREVIEW_LENGTH = 120;
/** What an import writes where the user has noted nothing: a model's words tell more. */
export const NO_NOTE = 'Imported PDF document';

/** The name of its file, unless the user has given it another. Older entries lack some of it. */
export function nameDocument({ title, sourceName }: Partial<IngestedDocumentEntry>): string {
  const isRenamed = title && sourceName && title !== titleOfSource(sourceName);
  return (isRenamed ? title : sourceName || title) || 'Untitled Document';
}

/** What it is about, or how it begins. */
export function previewOf(document: Partial<IngestedDocumentEntry>): string {
  const { userSummary, aiSummary, beginning, sourceName = '' } = document;
  const note = userSummary !== NO_NOTE && userSummary;
  const text = note || aiSummary || beginning;
  const write = !note && (aiSummary || isMarkdownFile(sourceName)) ? toPreview : toTypedPreview;
  return text ? shortenText(write(text), PREVIEW_LENGTH, '...') : 'No description available';
}

/** In other files, the signs of Markdown may mean anything. */
export function isMarkdownFile(name: string): boolean {
  return /\.(?:md|markdown)$/i.test(name);
}

/** Such as "letter · 1,200 words · 2024". */
export function factsOf(document: Partial<IngestedDocumentEntry>): string {
  const { documentType, wordCount } = document;
  return joinFacts(documentType || 'document', wordCount ? countOf(wordCount, 'word') : '', yearOf(document));
}

/** When it was written. What came without a time bears that of its import, which says nothing. */
export function yearOf({ originalTimestamp, ingestedAt = '' }: Partial<IngestedDocumentEntry>): string {
  const writtenAt = originalTimestamp || '';
  const year = toDate(writtenAt).getFullYear();
  return Number.isNaN(year) || localDay(writtenAt) === localDay(ingestedAt) ? '' : String(year);
}
