/*
 * Turns a piece into the two forms a clipboard can hold: styled HTML and plain Markdown. The draft
 * first has its footnotes numbered, then becomes HTML, and is parsed into a DOM where styles, link
 * targets, cell alignment and text direction are set element by element. Meta title and
 * description, where present, stand above the text in both forms. The plain form keeps the draft
 * as written, footnote marks included.
 */
import { writeForOthers } from '#lib/markdown/for-other-programs.js';
import { markdownToHtml } from '#lib/markdown/markdown-to-html.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { splitAtCode } from '#shared/texts/split-at-code.js';
import { findDirection } from '#shared/texts/text-direction.js';
import type { WritingPiece } from '#shared/writing/writing.js';

const FONT = 'font-family: Calibri, sans-serif;';
const CODE_FONT = 'font-family: Consolas, monospace; background: #f3f3f3;';
const LIST = `${FONT} font-size: 11pt; margin: 6pt 0 8pt 24pt; line-height: 1.5;`;

/** Document editors and mail programs keep only what an element says of itself. */
const STYLES: Record<string, string> = {
  h1: `${FONT} font-size: 18pt; font-weight: bold; margin: 18pt 0 12pt; text-align: center;`,
  h2: `${FONT} font-size: 14pt; font-weight: bold; margin: 14pt 0 6pt;`,
  h3: `${FONT} font-size: 12pt; font-weight: bold; margin: 12pt 0 4pt;`,
  p: `${FONT} font-size: 11pt; margin: 0 0 8pt; line-height: 1.5;`,
  ul: LIST,
  ol: LIST,
  li: 'margin: 0 0 4pt;',
  a: 'color: #1155cc; text-decoration: underline;',
  code: `${CODE_FONT} padding: 1px 4px; border-radius: 3px;`,
  pre: `${CODE_FONT} padding: 8pt; margin: 8pt 0; white-space: pre-wrap;`,
  blockquote: 'border-left: 3px solid #ccc; margin: 8pt 0; padding-left: 12pt; color: #555555;',
  table: `${FONT} font-size: 11pt; border-collapse: collapse; margin: 8pt 0;`,
  th: 'border: 1px solid #999999; padding: 4pt 6pt; font-weight: bold;',
  td: 'border: 1px solid #999999; padding: 4pt 6pt;',
  img: 'max-width: 100%; height: auto; display: block; margin: 12pt auto;',
};
const WRAPPER_STYLE =
  "font-family: Calibri, 'Helvetica Neue', Helvetica, Arial, sans-serif; font-size: 11pt; line-height: 1.5; color: #333333;";
const RULE = '<hr style="border: none; border-top: 1px solid #ccc; margin: 12px 0;">';

/** "[^1]: " before a note, and "[^1]" in the text. */
const NOTE = /^ {0,3}\[\^([^\]\s]+)\]:[ \t]*/gm;
/**
 * The lookahead leaves "[^x](address)" alone, since that is a link and not a footnote mark.
 */
const MARK = /\[\^([^\]\s]+)\](?!\()/g;

/** A piece for the clipboard, with what a publication needs above its text. */
export function buildClipboardDocument({
  title,
  draft,
  finalizeOutput,
}: Pick<WritingPiece, 'title' | 'draft' | 'finalizeOutput'>): { html: string; plain: string } {
  // Blank or absent values drop out here. With the title "Tea" and no description, the plain form
  // begins "Meta Title: Tea", then a "---" line, then the draft; with neither, it is the draft
  // alone.
  const facts = [
    ['Meta Title:', title.trim()],
    ['Meta Description:', finalizeOutput?.metaDescription?.trim()],
  ].filter(([, text]) => text);
  // These strings go straight into HTML, so the text is escaped; the plain form below takes it
  // unescaped.
  const head = facts.map(
    ([label, text]) => `<p style="margin: 0 0 6px;"><strong>${label}</strong> ${escapeHtml(text!)}</p>`,
  );
  const plainHead = facts.map((fact) => fact.join(' ')).join('\n');
  return {
    html: `<div style="${WRAPPER_STYLE}">${head.join('')}${head.length > 0 ? RULE : ''}${renderStyled(draft)}</div>`,
    plain: plainHead ? `${plainHead}\n\n---\n\n${draft}` : draft,
  };
}

function renderStyled(markdown: string): string {
  // Notes are numbered while the text is still Markdown, because the patterns look for its
  // "[^name]" signs.
  const { body } = new DOMParser().parseFromString(markdownToHtml(numberNotes(markdown)), 'text/html');
  // setAttribute replaces the whole style of an element, so this has to come before the cell
  // alignment below, which would otherwise be lost.
  for (const [name, style] of Object.entries(STYLES)) {
    for (const element of body.querySelectorAll(name)) element.setAttribute('style', style);
  }
  writeForOthers(body);
  // Elsewhere, an address within the notebook leads nowhere.
  for (const link of body.querySelectorAll('a[href]:not([href*=":"])')) link.removeAttribute('href');
  // The style set above is kept and only text-align is added: the cell's own align attribute, or
  // "start" without one.
  for (const cell of body.querySelectorAll<HTMLElement>('th, td')) {
    cell.style.textAlign = cell.getAttribute('align') ?? 'start';
  }
  // Only the outermost blocks are marked; what lies inside them inherits the direction.
  for (const block of body.children) {
    if (findDirection(block.textContent) === 'rtl') block.setAttribute('dir', 'rtl');
  }
  return body.innerHTML;
}

/** Document editors take no footnotes from the clipboard, so their numbers stand in the text and before the notes. */
function numberNotes(markdown: string): string {
  const parts = splitAtCode(markdown);
  // Code is left out of the search, so a "[^1]" inside a code sample neither counts as a note nor
  // gets a number.
  const prose = parts.map(({ text, isCode }) => (isCode ? '' : text)).join('');
  const written = new Set(Array.from(prose.matchAll(NOTE), ([, name]) => name));
  // Note openings are removed first, or each note would count as a call of itself. The Set keeps
  // the order of first call and drops repeats.
  const called = new Set(Array.from(prose.replace(NOTE, '').matchAll(MARK), ([, name]) => name));
  const names = [...called].filter((name) => written.has(name));
  // Numbers follow the first call, not the name: "A[^b] B[^a]" with both notes written gives b 1
  // and a 2. A name lacking either its note or its call stays as it was. The colon tells a note's
  // opening, whose trailing blanks the pattern took, so one space is put back.
  const writeNumber = (mark: string, name: string) =>
    names.includes(name) ? `<sup>${names.indexOf(name) + 1}</sup>${mark.includes(':') ? ' ' : ''}` : mark;
  return parts
    .map(({ text, isCode }) => (isCode ? text : text.replace(NOTE, writeNumber).replace(MARK, writeNumber)))
    .join('');
}
