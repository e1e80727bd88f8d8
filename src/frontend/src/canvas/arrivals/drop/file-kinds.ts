import { ownValue } from '#shared/values/unknown-values.js';

const FILE_TYPES: Record<string, FileKind> = {
  json: 'JSON',
  csv: 'CSV',
  tsv: 'CSV',
  pdf: 'PDF',
  docx: 'DOCX',
  doc: 'DOCX',
};

/** Photos of phones, which the server makes JPEGs of. Many systems have no type for them. */
const HEIF_NAME = /\.hei[cf]$/i;

/** Nearly every file that is no text has a zero byte in so much of it. */
const TELLING_BYTES = 65_536;

export type FileKind = 'Image' | 'Text' | 'JSON' | 'CSV' | 'PDF' | 'DOCX';

/** Null for files that no model could read. */
export async function findFileKind(file: File): Promise<FileKind | null> {
  const { name, type } = file;
  if (type.startsWith('image/') || HEIF_NAME.test(name)) return 'Image';
  const kind = ownValue(FILE_TYPES, name.split('.').at(-1)!.toLowerCase()) ?? 'Text';
  return kind === 'PDF' || kind === 'DOCX' || (await isText(file)) ? kind : null;
}

/** Names tell little: notes end in anything, and some videos are named like program code. */
async function isText(file: File): Promise<boolean> {
  // What cannot be read is a folder.
  const head = await file
    .slice(0, TELLING_BYTES)
    .arrayBuffer()
    .catch(() => null);
  if (!head) return false;
  const bytes = new Uint8Array(head);
  const isWideText = /^(?:255,254|254,255)$/.test(bytes.subarray(0, 2).join());
  return isWideText || !bytes.includes(0);
}
