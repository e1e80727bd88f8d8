/*
 * Extracts the text of an HTML page stored as a MIME mail. The mail is cut at its boundary, the
 * first HTML part is decoded from its transfer encoding and then its charset, and the page becomes
 * Markdown, or plain text if parsing yields nothing.
 */
import { createWorkSlices } from '../../../src/backend/base/processes/work-slices.js';
import { decodePage } from '../web-pages/decode-page.js';
import { toMarkdown } from '../web-pages/page-markdown.js';
import { parseHtml } from '../web-pages/parse-html.js';
import { toPlainText } from '../web-search/html-text.js';

const HEADER_LENGTH = 2000;

/** Wikis give their pages to Word in the form of a mail, with the pictures as attachments. */
export function isMailPage(bytes: Buffer): boolean {
  return /^(?:[\w-]+:[^\n]*\n)*MIME-Version:/i.test(bytes.toString('latin1', 0, HEADER_LENGTH));
}

export async function readMailPageText(bytes: Buffer): Promise<string> {
  // Latin-1 maps each byte to one character, so the parts can be turned back into their exact
  // bytes before the charset is known.
  const mail = bytes.toString('latin1');
  const boundary = /boundary="?([^"\r\n;]+)/i.exec(mail.slice(0, HEADER_LENGTH))?.[1];
  const parts = (boundary ? mail.split(`--${boundary}`) : [mail]).map(splitPart);
  const page = parts.find(({ head }) => /^content-type:\s*text\/html/im.test(head));
  if (!page) throw new Error('It holds no page');
  // Takes in indented continuation lines, where the charset often stands.
  const contentType = /^content-type:(.*(?:\r?\n[ \t].*)*)/im.exec(page.head)?.[1] ?? '';
  const html = await decodePage({ headers: { 'content-type': contentType }, body: decodePart(page) });
  const slices = createWorkSlices();
  const parsed = await parseHtml(html, slices);
  return parsed ? toMarkdown(parsed, slices) : toPlainText(html);
}

type Part = { head: string; body: string };

function splitPart(part: string): Part {
  // The captured separators stay in the list, so dropping the first and joining the rest keeps
  // later blank lines intact.
  const [head = '', ...body] = part.trimStart().split(/(\r?\n\r?\n)/);
  return { head, body: body.slice(1).join('') };
}

function decodePart({ head, body }: Part): Buffer {
  const encoding = /^content-transfer-encoding:\s*([\w-]+)/im.exec(head)?.[1]?.toLowerCase();
  if (encoding === 'base64') return Buffer.from(body, 'base64');
  if (encoding !== 'quoted-printable') return Buffer.from(body, 'latin1');
  // Soft line breaks go first, so that `=C3=` at a line's end followed by `=A9` yields two
  // adjacent bytes.
  const text = body
    .replace(/=\r?\n/g, '')
    .replace(/=([\da-f]{2})/gi, (_, byte: string) => String.fromCharCode(Number.parseInt(byte, 16)));
  return Buffer.from(text, 'latin1');
}
