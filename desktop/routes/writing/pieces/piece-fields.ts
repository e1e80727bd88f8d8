/*
 * Turns the untyped body of a request into changes on a piece, which is altered in place. A save
 * runs through the table of setters in the table's order, whatever the order of the body, and keys
 * without a setter are ignored. A new piece takes fewer fields by a path of its own but shares the
 * same readers. Lists, records and dates of the wrong shape leave the stored value as it is, while
 * most texts are cut to a limit.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { randomLetters } from '#shared/values/random-id.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import {
  defaultTargetLengthFor,
  isWritingType,
  type QuotationItem,
  type SourceItem,
  type WritingPiece,
} from '#shared/writing/writing.js';
import { validateDatePrefix } from '#shared/writing/writing-export.js';
import { toGivenText } from '../../../utils/system/http/given-text.js';
import { replaceDraft } from '../../../utils/writing/pieces/draft-history.js';

const MAX_TITLE_LENGTH = 300;
const MAX_NOTES_LENGTH = 5000;
const MAX_AUDIENCE_LENGTH = 500;
const MAX_KEYWORD_LENGTH = 120;
const MAX_KEYWORDS = 30;
const MAX_URL_LENGTH = 400;
const MAX_QUOTATIONS_LENGTH = 20_000;
const MAX_QUOTATIONS = 50;

/**
 * The whole body is passed along for the draft, which needs draftBase from the same save.
 */
type Setter = (piece: WritingPiece, value: unknown, body: JsonRecord) => void;

/** What a save may change, in this order: the length of a text without one depends on its type. */
const SETTERS: Record<string, Setter> = {
  writingType(piece, value) {
    if (isWritingType(value)) piece.writingType = value;
  },
  brief(piece, value) {
    // The brief is replaced as a whole, so notes or an audience left out become empty. Only the
    // target length falls back to the stored one.
    if (isRecord(value)) piece.brief = readBrief(value, piece.writingType, piece.brief.targetLength);
  },
  sources(piece, value) {
    if (Array.isArray(value)) piece.sources = readSources(value);
  },
  // Runs before addSources, so a source named in both is removed first and then taken in afresh.
  removeSourceIds(piece, value) {
    const ids = new Set(listOf(value));
    piece.sources = piece.sources.filter(({ id }) => !ids.has(id));
  },
  addSources(piece, value) {
    const ids = new Set(piece.sources.map(({ id }) => id));
    // Sent twice, when an answer was lost, it is still one source.
    piece.sources = [...readSources(value).filter(({ id }) => !ids.has(id)), ...piece.sources];
  },
  toneProfileId(piece, value) {
    // An empty value and null both mean no profile, which is stored as null.
    piece.toneProfileId = toGivenText(value || '') || null;
  },
  pressProfileId(piece, value) {
    piece.pressProfileId = toGivenText(value || '') || null;
  },
  quotations(piece, value) {
    piece.quotations = cutText(toGivenText(value), MAX_QUOTATIONS_LENGTH);
  },
  quotationsList(piece, value) {
    // The limit counts the rows as sent, before those without text are dropped.
    if (Array.isArray(value)) piece.quotationsList = value.slice(0, MAX_QUOTATIONS).flatMap(readQuotation);
  },
  quotesProtected(piece, value) {
    piece.quotesProtected = Boolean(value);
  },
  releaseDate(piece, value) {
    const day = String(value ?? '').trim();
    // An empty day clears the date. One that the calendar lacks, such as 2026-02-31, leaves the
    // stored date alone.
    if (!day || validateDatePrefix(day)) piece.releaseDate = day;
  },
  embargoUntil(piece, value) {
    const time = String(value ?? '').trim();
    if (!time || isDateTime(time)) piece.embargoUntil = time;
  },
  draft(piece, value, { draftBase }) {
    // With a base, the save is refused if the stored draft has moved on from it. Without one, the
    // new draft simply takes over.
    replaceDraft(piece, toGivenText(value), typeof draftBase === 'string' ? draftBase : undefined);
  },
  isFinalDraftDecided(piece, value) {
    // This goes one way: a save can set the mark on an existing result but not take it back.
    if (piece.finalizeOutput && value === true) piece.finalizeOutput.isDecided = true;
  },
  // After the draft, whose heading would else be the title.
  title(piece, value) {
    piece.title = cutText(toGivenText(value), MAX_TITLE_LENGTH);
  },
  useIdentityPrimer(piece, value) {
    piece.useIdentityPrimer = Boolean(value);
  },
  targetKeyword(piece, value) {
    piece.targetKeyword = readKeyword(value);
  },
  relatedKeywords(piece, value) {
    if (Array.isArray(value)) piece.relatedKeywords = readKeywords(value);
  },
  sitemapUrl(piece, value) {
    const url = cutText(toGivenText(value).trim(), MAX_URL_LENGTH);
    if (url === piece.sitemapUrl) return;
    // Pages of another site must not be linked.
    Object.assign(piece, { sitemapUrl: url, sitemapPages: [], sitemapLastFetchedAt: null });
  },
};

export function applyChanges(piece: WritingPiece, body: JsonRecord): void {
  // A key sent with null still reaches its setter, while one left out changes nothing. A setter
  // may throw after earlier ones have altered the piece, so store it only once this has returned.
  for (const [key, set] of Object.entries(SETTERS)) {
    if (Object.hasOwn(body, key)) set(piece, body[key], body);
  }
}

/** What a new piece may begin with. All else is set by later saves. */
export function fillNewPiece(piece: WritingPiece, body: JsonRecord): void {
  const { title, brief, sources, toneProfileId, draft, useIdentityPrimer, relatedKeywords } = body;
  if (isRecord(brief)) piece.brief = readBrief(brief, piece.writingType);
  if (Array.isArray(sources)) piece.sources = readSources(sources);
  if (typeof toneProfileId === 'string') piece.toneProfileId = toneProfileId;
  // The draft comes before the title here too: its heading names the piece, and a title that isn't
  // blank then replaces that name.
  if (typeof draft === 'string') replaceDraft(piece, draft);
  if (textOf(title).trim()) piece.title = cutText(textOf(title).trim(), MAX_TITLE_LENGTH);
  if (typeof useIdentityPrimer === 'boolean') piece.useIdentityPrimer = useIdentityPrimer;
  if (typeof body.targetKeyword === 'string') piece.targetKeyword = readKeyword(body.targetKeyword);
  if (Array.isArray(relatedKeywords)) piece.relatedKeywords = readKeywords(relatedKeywords);
}

function readBrief(
  { angleNotes, targetLength, audience }: JsonRecord,
  writingType: unknown,
  storedLength?: number,
): WritingPiece['brief'] {
  const words = Number(targetLength);
  // A length of 0 or one that is no number counts as not given. For 800 the result is 800; for 0
  // it is the stored length, or the default of the type if none is stored.
  return {
    angleNotes: cutText(toGivenText(angleNotes), MAX_NOTES_LENGTH),
    targetLength: (Number.isFinite(words) && words) || storedLength || defaultTargetLengthFor(writingType),
    audience: cutText(toGivenText(audience), MAX_AUDIENCE_LENGTH),
  };
}

/** The interface makes them and reads them again, so they are kept as they come. */
function readSources(value: unknown): SourceItem[] {
  return listOf(value).filter(isRecord) as SourceItem[];
}

/**
 * Gives a list of one or none, so that flatMap drops rows without text. A row without an id gets
 * one from the time and four random letters.
 */
function readQuotation(row: unknown): QuotationItem[] {
  if (!isRecord(row)) return [];
  const text = cutText(toGivenText(row.text), 5000).trim();
  const questionContext = cutText(toGivenText(row.questionContext), 2000);
  if (!text) return [];
  return [
    {
      id: cutText(toGivenText(row.id), 80) || `q_${Date.now()}_${randomLetters(4)}`,
      text,
      speakerName: cutText(toGivenText(row.speakerName), 200),
      speakerRole: cutText(toGivenText(row.speakerRole), 200),
      ...(questionContext && { questionContext }),
    },
  ];
}

function isDateTime(text: string): boolean {
  // The pattern wants a time after the day, so 2026-06-01 alone fails and 2026-06-01T09:30 passes.
  // The calendar check covers the day, and Date.parse turns down a time such as 25:00.
  const [, day] = /^(\d{4}-\d\d-\d\d)T\d\d:\d\d/.exec(text) ?? [];
  return Boolean(validateDatePrefix(day)) && !Number.isNaN(Date.parse(text));
}

function readKeyword(value: unknown): string {
  return cutText(toGivenText(value).trim(), MAX_KEYWORD_LENGTH);
}

function readKeywords(values: unknown[]): string[] {
  // Blanks go before the limit is applied and so take no place: ' a ', '' and 3 become 'a' and
  // '3'.
  return values
    .map((value) => toGivenText(value).trim())
    .filter(Boolean)
    .slice(0, MAX_KEYWORDS);
}
