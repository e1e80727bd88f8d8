import { crc32 } from 'node:zlib';
import { createTextDecoder } from '../text/create-text-decoder.js';
import { decodeText } from '../text/decode-text.js';

/** Names from Western Europe. Lines, sums and capitals behind a small "â" show that the bytes mean other letters. */
const WESTERN_NAME = /^(?:[à-ÿ](?![A-Z[\\\]^`{|}])|(?![à-ÿ])[\p{Script=Latin}\0-\x7F¡¿«»°·\u00A0])*$/u;

type NameMarks = {
  isUtf8: boolean;
  /** Repeats the name in Unicode beside the older one. */
  unicodeField: Buffer | undefined;
};

/** The name of a file in a ZIP archive. Some systems write UTF-8 without saying so. */
export function readEntryName(bytes: Buffer, { isUtf8, unicodeField }: NameMarks): string {
  // It holds a checksum of the older name, which a program that renames the file may change alone.
  const isCurrent = unicodeField && unicodeField.length > 5 && unicodeField.readUInt32LE(1) === crc32(bytes);
  if (isCurrent) return unicodeField.toString('utf8', 5);
  const text = bytes.toString();
  if (isUtf8 || !text.includes('\ufffd')) return text;
  // Older programs still write names as the first PCs did.
  const western = createTextDecoder('ibm437').decode(bytes);
  return WESTERN_NAME.test(western) ? western : (decodeText(bytes) ?? western);
}

/** Whether a name would lead out of the folder into which its archive is unpacked. */
export function leavesFolder(name: string): boolean {
  return /^(?:[a-z]:|[/\\])/i.test(name) || name.split(/[/\\]/).includes('..');
}
