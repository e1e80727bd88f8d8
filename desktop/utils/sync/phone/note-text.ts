import { decodeHTML } from 'entities';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { linkifyUrls } from '#shared/texts/linkify-urls.js';

/** What a reader of Markdown or HTML takes for a sign, or leaves out. */
const SIGN = /[*_~`<>[\]\\|#&$\t]|^(?: |[-+=]|\d+[.)])| {2}|\n{3}/m;
/** A page with formats goes to the phone as it is stored, and comes back with what was written there. */
const PAGE = /^\s*<(?:(p|h[1-6]|[uo]l|blockquote|pre|table|div)\b[^<>]*>[\s\S]*<\/\1>|(?:hr|img)\b[^<>]*>)/i;
const LINK = /<a\b([^<>]*)>([^<>]*)<\/a>/g;

/** As wide as a tab, and unlike one it stays when the page is edited. */
const TAB = '\u2003';
/** The editor writes blanks so where HTML would leave them out. One alone between two words is somebody's own. */
const HELD_BLANKS = /[ \u00a0]{2,}|^\u00a0|\u00a0$/gm;

/** A note of the phone as a page holds it: "5*3=15", "# 12" and "<b>" have to stay what somebody has typed. */
export function toPageContent(note: string): string {
  const body = note.replace(/\r\n?/g, '\n');
  if (!SIGN.test(body) || PAGE.test(body)) return body;
  const html = linkifyUrls(escapeHtml(body))
    // Readers of HTML leave out blanks, but not these.
    .replace(/ (?= )|^ /gm, '&#160;')
    .replaceAll('\t', TAB)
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
    // One that shows its own address, as the editor and `linkifyUrls` write it.
    .replace(LINK, (link, attributes: string, shown: string) =>
      attributes.includes(` href="${shown}"`) ? shown : link,
    );
  if (text.includes('<')) return content;
  const body = decodeHTML(text)
    .replace(HELD_BLANKS, (blanks) => ' '.repeat(blanks.length))
    .replaceAll(TAB, '\t');
  // Sent back as it is, this text would become a page with formats.
  return PAGE.test(body) ? content : body;
}
