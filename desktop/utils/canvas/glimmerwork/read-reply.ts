import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';

export type ParsedReply = {
  /** Empty when the reply holds no piece. */
  html: string;
  title?: string;
  statement: string;
};

const TAGGED_BLOCK = /```html\b[^\n`]*\n([\s\S]*?)```/gi;
const ANY_BLOCK = /```[^\n`]*\n([\s\S]*?)```/g;
const METADATA_BLOCK = /```json[^\S\n]*\n([\s\S]*?)```/i;
const HTML_SIGN = /<!doctype html|<(?:html|svg|canvas|body|script)[\s>]/i;

const MIN_LENGTH = 1024;
const MAX_LENGTH = 1024 * 1024;

/** Finds the piece in what the artist wrote, also where it kept to the form of the reply only by half. */
export function parseResponse(raw: string): ParsedReply {
  const { title, statement } = readMetadata(raw);
  return {
    html: findHtml(raw),
    title: textOf(title).trim() || undefined,
    statement: textOf(statement).trim(),
  };
}

/** What is odd about a piece. It is kept all the same. */
export function validatePiece(html: string): { needsAttention: boolean; reasons: string[] } {
  const { length } = html;
  const findings: [isOdd: boolean, reason: string][] = [
    [length === 0, 'no HTML block was found in the response'],
    [length > 0 && length < MIN_LENGTH, 'the HTML is unusually small (under 1 KB)'],
    [length > MAX_LENGTH, 'the HTML exceeds 1 MB'],
    [
      length > 0 && !/<(?:script|canvas|svg|style)/i.test(html),
      'no <script>, <canvas>, <svg>, or <style> — it may be static or empty',
    ],
    [
      /<html[\s>]/i.test(html) && !/<\/html>/i.test(html),
      'missing closing </html> — the reply may have been cut short',
    ],
  ];
  const reasons = findings.flatMap(([isOdd, reason]) => (isOdd ? reason : []));
  return { needsAttention: reasons.length > 0, reasons };
}

function readMetadata(raw: string): JsonRecord {
  try {
    return recordOf(JSON.parse(METADATA_BLOCK.exec(raw)?.[1] ?? ''));
  } catch {
    // The piece stands without a title.
    return {};
  }
}

function findHtml(raw: string): string {
  const tagged = readBlocks(raw, TAGGED_BLOCK).at(-1);
  if (tagged !== undefined) return tagged;
  const block = readBlocks(raw, ANY_BLOCK).findLast((content) => HTML_SIGN.test(content));
  return (
    block ||
    findSpan(raw, /<!doctype html/i, /<\/html>/gi) ||
    findSpan(raw, /<html/i, /<\/html>/gi) ||
    findSpan(raw, /<svg/i, /<\/svg>/gi)
  );
}

function readBlocks(raw: string, pattern: RegExp): string[] {
  return Array.from(raw.matchAll(pattern), ([, content = '']) => content.trim());
}

/** From the first beginning to the last end. */
function findSpan(raw: string, begin: RegExp, end: RegExp): string {
  const first = raw.search(begin);
  const last = [...raw.matchAll(end)].at(-1);
  return first >= 0 && last && last.index > first ? raw.slice(first, last.index + last[0].length) : '';
}
