/*
 * Reads documents that are web pages inside, either plain HTML or a mail with the page as one of
 * its parts, and turns them into Markdown. The beginning of the content decides between the two: a
 * mail is split at its boundary, and its first HTML part is passed on with its own content type.
 * From there on, both take the same way through decoding, parsing and conversion.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import { decodePage } from '../../tools/web-pages/decode-page.js';
import { toMarkdown } from '../../tools/web-pages/page-markdown.js';
import { parseHtml } from '../../tools/web-pages/parse-html.js';

const HEADER_LENGTH = 2000;
const MAIL_START = /^(?:[\w-]+:[^\n]*\n)*MIME-Version:/i;
const PAGE_START = /^\s*<(?:!doctype html|html)\b/i;

/** Web programs give their pages to Word as they are, or in the form of a mail with the pictures attached. */
export function isPageDocument(head: Buffer, name: string): boolean {
  const start = head.toString('latin1', 0, HEADER_LENGTH);
  return /\.doc$/i.test(name) && (PAGE_START.test(start) || MAIL_START.test(start));
}

/** One that was saved from a browser. */
export function isPage(name: string): boolean {
  return /\.(?:x?html?|mht(?:ml)?)$/i.test(name);
}

export async function readPageDocument(content: Uint8Array): Promise<string> {
  const bytes = Buffer.from(content);
  const isMail = MAIL_START.test(bytes.toString('latin1', 0, HEADER_LENGTH));
  const html = await decodePage(isMail ? findPage(bytes) : { headers: {}, body: bytes });
  const slices = createWorkSlices();
  const text = await toMarkdown(await parseHtml(html, slices), slices);
  // Nobody would find a word that may be divided.
  return text.replaceAll('\u00AD', '');
}

function findPage(bytes: Buffer): Parameters<typeof decodePage>[0] {
  // In latin1 each byte is one character, so the mail can be searched as text and `decodePart`
  // still gets the exact bytes back.
  const mail = bytes.toString('latin1');
  const boundary = /boundary="?([^"\r\n;]+)/i.exec(mail.slice(0, HEADER_LENGTH))?.[1];
  const parts = (boundary ? mail.split(`--${boundary}`) : [mail]).map(splitPart);
  const page = parts.find(({ head }) => /^content-type:\s*text\/html/im.test(head));
  if (!page) throw new Error('it holds no page');
  const [contentType = ''] = /^content-type:.*(?:\r?\n[ \t].*)*/im.exec(page.head) ?? [];
  return { headers: { 'content-type': contentType }, body: decodePart(page) };
}

type Part = { head: string; body: string };

function splitPart(part: string): Part {
  // The group keeps the blank lines in the result. The first one, between head and body, is
  // dropped below; later ones belong to the body and are joined in again.
  const [head = '', ...body] = part.trimStart().split(/(\r?\n\r?\n)/);
  return { head, body: body.slice(1).join('') };
}

function decodePart({ head, body }: Part): Buffer {
  const encoding = /^content-transfer-encoding:\s*([\w-]+)/im.exec(head)?.[1]?.toLowerCase();
  if (encoding === 'base64') return Buffer.from(body, 'base64');
  if (encoding !== 'quoted-printable') return Buffer.from(body, 'latin1');
  // Line breaks behind a `=` go first: once decoded, a `=3D` at the end of a line would look like
  // one of them. Then `=E9` becomes the single byte 0xE9.
  const text = body
    .replace(/=\r?\n/g, '')
    .replace(/=([\da-f]{2})/gi, (_, byte: string) => String.fromCharCode(Number.parseInt(byte, 16)));
  return Buffer.from(text, 'latin1');
}
