/*
 * Builds the complete HTML page from which a piece is printed to PDF. The printed body comes in as
 * ready HTML and is inserted as it stands, while the texts taken from the piece itself pass
 * through `escapeHtml`. A header with the facts for a web page's head goes before the body when
 * there are any. The policy and the styles are constants inside the page, so it loads nothing from
 * outside.
 */
import { escapeHtml } from '#shared/texts/escape-html.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PrintedBody } from '../../../utils/writing/documents/document-writer.js';

/** The page may show its own pictures and styles, and reach nothing. */
const PDF_EXPORT_CSP = [
  "default-src 'none'",
  "base-uri 'none'",
  "object-src 'none'",
  "frame-src 'none'",
  "frame-ancestors 'none'",
  "script-src 'none'",
  "connect-src 'none'",
  "media-src 'none'",
  "font-src 'none'",
  "form-action 'none'",
  "style-src 'unsafe-inline'",
  'img-src data:',
].join('; ');

/**
 * The selectors rely on what the body's HTML carries: `align` attributes, the class `notes`, and
 * an inline style containing "fixed" for tables that fill the page. Margins and borders named
 * inline-start follow `dir`, so right-to-left texts are mirrored. A Letter page of 11in less two
 * margins of 1in leaves 9in; a picture of 8.5in with its two margins of 12pt takes about 8.83in
 * and still fits.
 */
const STYLES = `
@page { size: Letter; margin: 1in; @bottom-center { content: counter(page); font: 9pt sans-serif; color: #666; } }
/* A letter of one page needs no number. */
@page :first { @bottom-center { content: none; } }
html, body { margin: 0; padding: 0; }
body { font: 11pt/1.5 Calibri, 'Helvetica Neue', Helvetica, Arial, sans-serif; color: #222; overflow-wrap: anywhere; }
h1, h2, h3, h4, h5, h6 { font-family: Calibri, sans-serif; font-weight: bold; break-after: avoid; }
h1 { font-size: 20pt; margin: 18pt 0 12pt; text-align: center; }
h2 { font-size: 14pt; margin: 14pt 0 6pt; }
h3 { font-size: 12pt; margin: 12pt 0 4pt; }
p { margin: 0 0 8pt; line-height: 1.5; }
ul, ol { margin-block: 6pt 8pt; margin-inline: 24pt 0; padding: 0; line-height: 1.5; }
li { margin-bottom: 4pt; }
a[href] { color: #1155cc; text-decoration: underline; }
code { font-family: Consolas, monospace; background: #f3f3f3; padding: 1px 4px; border-radius: 3px; }
pre { font-family: Consolas, monospace; background: #f3f3f3; padding: 8pt; margin: 8pt 0; white-space: pre-wrap; }
pre code { padding: 0; }
blockquote { border-inline-start: 3px solid #ccc; margin: 8pt 0; padding-inline-start: 12pt; color: #555; }
hr { border: none; border-top: 1px solid #ccc; margin: 12pt 0; }
/* Taller than a page, a picture would be cut in two. */
img { max-width: 100%; max-height: 8.5in; height: auto; display: block; margin: 12pt auto; page-break-inside: avoid; }
table { border-collapse: collapse; margin: 8pt 0; }
th, td { border: 1px solid #ccc; padding: 4pt 6pt; text-align: start; vertical-align: top; }
tr { break-inside: avoid; }
/* A table that fills the page needs all of it for its text. */
[style*=fixed] :is(th, td) { padding-inline: 0.35em; hyphens: auto; }
[align=center] { text-align: center; }
[align=right] { text-align: right; }
.notes { margin-block-start: 24pt; padding-block-start: 8pt; border-top: 1px solid #ccc; font-size: 9pt; }
.notes p { margin: 0; }
`;

/** The text must be safe to print. */
export function composePdfPage(piece: WritingPiece, { html, language, direction }: PrintedBody): string {
  // Without a language the `lang` attribute is left out, but `dir` is written either way. A title
  // of nothing but spaces becomes "Untitled".
  return `<!DOCTYPE html>
<html${language ? ` lang="${language}"` : ''} dir="${direction}">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${PDF_EXPORT_CSP}">
<title>${escapeHtml(piece.title.trim() || 'Untitled')}</title>
<style>${STYLES}</style>
</head>
<body>
${composeHeader(piece)}${html}
</body>
</html>`;
}

/** What goes into a web page's head, for whoever publishes the text. */
function composeHeader({ writingType, title, finalizeOutput }: WritingPiece): string {
  // Other types than a blog get an empty title here, which the filter below drops just like a
  // missing description.
  const facts = [
    ['Meta Title:', writingType === 'blog' ? title : ''],
    ['Meta Description:', finalizeOutput?.metaDescription ?? ''],
  ] as const;
  const lines = facts
    .filter(([, value]) => value.trim())
    .map(([label, value]) => `<p style="margin: 0 0 6px"><strong>${label}</strong> ${escapeHtml(value)}</p>`);
  const rule = '<hr style="border: none; border-top: 1px solid #ccc; margin: 12px 0">';
  // The rule parts the facts from the text, so without facts it is left out too.
  return lines.length > 0 ? `${lines.join('')}${rule}` : '';
}
