import { decodeHTML } from 'entities';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { linkifyUrls } from '#shared/texts/linkify-urls.js';

/** What a reader of Markdown or HTML takes for a sign, or leaves out. */
const SIGN = /[*_~`<>[\]\\|#&$\t]|^(?: |[-+=]|\d+[.)])| {2}|\n{3}/m;
/** A page with formats goes to the phone as it is stored, and comes back with what was written there. */
const PAGE = /^\s*<(?:(p|h[1-6]|[uo]l|blockquote|pre|table|div)\b[^<>]*>[\s\S]*<\/\1>|(?:hr|img)\b[^<>]*>)/i;
/** A link that shows its own address, as the editor and `linkifyUrls` write it. */
const BARE_LINK = /<a\b[^<>]*\bhref="([^"]*)"[^<>]*>\1<\/a>/g;

/** A note of the phone as a page holds it: "5*3=15", "# 12" and "<b>" have to stay what somebody has typed. */
export function toPageContent(body: string): string {
  if (!SIGN.test(body) || PAGE.test(body)) return body;
  const html = linkifyUrls(escapeHtml(body))
    // Readers of HTML leave out blanks, but not these.
    .replace(/ (?= )|^ /gm, '&#160;')
    .replaceAll('\n\n', '</p><p>')
    .replaceAll('\n', '<br>');
  return `<p>${html}</p>`;
}

/** The same page as the phone knows it, also after it was edited here, as long as it is nothing but text. */
export function toNoteBody(content: string): string {
  if (!content.startsWith('<p>') || !content.endsWith('</p>')) return content;
  const text = content
    .slice('<p>'.length, -'</p>'.length)
    .replaceAll('</p><p>', '\n\n')
    .replaceAll('<br>', '\n')
    .replace(BARE_LINK, '$1')
    .replaceAll('&#160;', ' ');
  if (text.includes('<')) return content;
  const body = decodeHTML(text);
  return toPageContent(body) === body ? content : body;
}
