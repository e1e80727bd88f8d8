import { readDocxText, readPlainText } from '../../../imports/documents/document-text.js';
import { extractPdfText } from '../../../imports/documents/pdf-text.js';

const MAX_CHUNK_LENGTH = 4000;

const READERS: Record<string, (bytes: Buffer) => Promise<string | null> | string | null> = {
  pdf: extractPdfText,
  docx: readDocx,
  txt: readPlainText,
  md: readPlainText,
  markdown: readPlainText,
};

/** The plain text of a document; empty when it has none. What it throws is for the user to read. */
export async function extractTextFromBuffer(bytes: Buffer, fileName: string): Promise<string> {
  const extension = fileName.toLowerCase().split('.').at(-1)!;
  const read = Object.hasOwn(READERS, extension) && fileName.includes('.') && READERS[extension];
  if (!read) throw new Error(`Unsupported file type: ${extension}`);
  const text = (await read(bytes)) ?? '';
  return text.replaceAll(/\r\n?/g, '\n').trim();
}

async function readDocx(bytes: Buffer): Promise<string> {
  const text = await readDocxText(bytes);
  if (text === null) throw new Error('word/document.xml not found — is this a valid .docx file?');
  return text;
}

/** Whole paragraphs, as many as fit together. One that is longer is a chunk by itself. */
export function chunkByParagraph(text: string, maxLength = MAX_CHUNK_LENGTH): string[] {
  const chunks: string[] = [];
  for (const part of text.split(/\n{2,}/)) {
    const paragraph = part.trim();
    if (!paragraph) continue;
    const joined = chunks.length > 0 ? `${chunks.at(-1)}\n\n${paragraph}` : '';
    if (joined && joined.length <= maxLength) chunks[chunks.length - 1] = joined;
    else chunks.push(paragraph);
  }
  return chunks;
}
