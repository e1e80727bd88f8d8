import { isUtf8 } from 'node:buffer';
import { promisify } from 'node:util';
import { brotliDecompress, gunzip, inflate } from 'node:zlib';
import { decodeAs } from '#base/text/decode-text.js';
import { findEncoding } from '#base/text/find-encoding.js';
import type { SafeFetchResult } from '../../system/http/safe-fetch.js';

/** Some servers pack their answers although nobody asked them to. */
const UNPACKERS = new Map([
  ['gzip', promisify(gunzip)],
  ['x-gzip', promisify(gunzip)],
  ['deflate', promisify(inflate)],
  ['br', promisify(brotliDecompress)],
]);

/** A few kilobytes can be packed gigabytes. */
const MAX_UNPACKED_BYTES = 20 * 1024 * 1024;

/** Browsers look no further for the page's own word on its encoding. */
const DECLARATION_BYTES = 4096;

/** The text of an answer, be it packed or in an older encoding. Rejects when it cannot be unpacked. */
export async function decodePage({
  headers,
  body,
}: Pick<SafeFetchResult, 'headers' | 'body'>): Promise<string> {
  const unpack = UNPACKERS.get(headers['content-encoding']?.trim().toLowerCase() ?? '');
  const bytes = unpack ? await unpack(body, { maxOutputLength: MAX_UNPACKED_BYTES }) : body;
  return decodeAs(bytes, findPageEncoding(bytes, headers['content-type'] ?? '')).replace(/^\uFEFF/, '');
}

function findPageEncoding(bytes: Buffer, contentType: string): string {
  // What claims to be something else is UTF-8 all the same, whenever it can be.
  if (isUtf8(bytes)) return 'utf-8';
  const head = bytes.toString('latin1', 0, DECLARATION_BYTES);
  const declaration = /<(?:meta|\?xml)\b[^<>]*(?:charset|encoding)\s*=[^<>]*>/i.exec(head)?.[0] ?? '';
  const declared = [contentType, declaration].map(readEncoding).find((name) => name && name !== 'utf-8');
  return declared ?? findEncoding(bytes) ?? 'utf-8';
}

function readEncoding(text: string): string | undefined {
  const name = /(?:charset|encoding)\s*=\s*["']?([\w-]+)/i.exec(text)?.[1];
  try {
    return name && new TextDecoder(name).encoding;
  } catch {
    // Pages name encodings that never existed.
    return undefined;
  }
}
