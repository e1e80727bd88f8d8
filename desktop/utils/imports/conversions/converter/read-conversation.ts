/*
 * Reads one stored conversation and gives back both its raw bytes and its parsed form. The name
 * parts are checked, the file is read and cut down to the lines that may be shown, and the ending
 * of the filename picks the parser. A name that is not plain, a missing file and one with nothing
 * left to show all fail with the same message.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { isMissing } from '#base/files/json-file.js';
import type { ConvertedFile } from '#shared/imports/converter.js';
import { isBlank, readShownLines } from '#store/shards/deleted-lines.js';
import type { ResolvedPaths } from '../../../system/profiles/profile-storage.js';
import {
  type ParsedConversation,
  parseJSONFileEmbedded,
  parseJSONLFileEmbedded,
} from './parse-conversation.js';

export type StoredConversation = ParsedConversation & {
  /** The whole file, with what nobody is shown. */
  stored: Buffer;
};

type ReadingContext = { debugLog: DebugLog; resolvedPaths: Pick<ResolvedPaths, 'memoryPath'> };

/** Reads a conversation in the memory store. */
export async function readConversation(
  { source, subfolder, filename }: ConvertedFile,
  { debugLog, resolvedPaths: { memoryPath } }: ReadingContext,
): Promise<StoredConversation> {
  const path = join(memoryPath, source, subfolder, filename);
  const notFound = `Source file not found: ${path}`;
  // With `..` or a separator in a part, `join` would lead to another folder, so this check stands
  // before the read.
  if (![source, subfolder, filename].every(isPlainName)) throw new Error(notFound);
  const stored = await readFile(path).catch((error) => {
    throw isMissing(error) ? new Error(notFound) : error;
  });
  const content = readShownLines(stored);
  // An empty file that comes back as the same buffer does not count as missing and goes on to its
  // parser.
  if (content !== stored && isBlank(content)) throw new Error(notFound);
  const text = content.toString();
  if (filename.endsWith('.jsonl')) {
    return { stored, ...(await parseJSONLFileEmbedded(text, filename, debugLog)) };
  }
  if (filename.endsWith('.json')) return { stored, ...parseJSONFileEmbedded(text, filename) };
  throw new Error(`Unsupported file type: ${filename}`);
}

function isPlainName(name: string): boolean {
  return name !== '' && name !== '.' && name !== '..' && !/[/\\]/.test(name);
}
