import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { findStats } from '#base/files/find-stats.js';
import type { ConverterConversation, TakenMessages } from '#shared/imports/converter.js';
import { isProjectDocument } from '#shared/imports/project-document.js';
import { textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';
import { readShownLines } from '#store/shards/deleted-lines.js';
import { listLaterLines, listWrittenLines } from './later-lines.js';
import { findTitle, toTitle } from './parse-conversation.js';

export type Summary = Omit<ConverterConversation, 'filename' | 'isConverted'>;

const IMAGE_REFS = Buffer.from('"imageRefs"');
const TIMESTAMP = Buffer.from('"timestamp":');
/** Longer than any time is written. */
const TIMESTAMP_LENGTH = 60;

/**
 * What the list of conversations tells of a file; of one that cannot be read, its name, and null for one of which the user
 * has deleted all, or that holds no conversation. Only the first message is parsed: there may be thousands.
 */
export function summarizeConversationFile(path: string, taken?: TakenMessages): Summary | null {
  const name = basename(path, '.jsonl');
  try {
    return readSummary(readFileSync(path), name, taken);
  } catch {
    return describeNothing(name, findStats(path)?.size ?? 0);
  }
}

function describeNothing(name: string, sizeBytes: number): Summary {
  return {
    title: toTitle(name),
    messageCount: 0,
    laterCount: 0,
    imageCount: 0,
    firstTimestamp: null,
    lastTimestamp: null,
    sizeBytes,
  };
}

function readSummary(file: Buffer, name: string, taken: TakenMessages | undefined): Summary | null {
  const content = readShownLines(file);
  const lines = listWrittenLines(content);
  const first = lines[0] && parseRecord(lines[0].toString());
  if (lines.length === 0 && file.length > 0) return null;
  if (first && isProjectDocument(first)) return null;
  const nothing = describeNothing(name, file.length);
  // What an older export has added later comes last.
  const times = lines.flatMap(findTimestamp).sort();
  return {
    ...nothing,
    title: textOf(first?.conversationTitle) || findTitle(first ?? {}, name) || nothing.title,
    messageCount: lines.length,
    laterCount: taken ? listLaterLines(file, taken).length : 0,
    imageCount: countImageRefs(content),
    firstTimestamp: times[0] ?? null,
    lastTimestamp: times.at(-1) ?? null,
  };
}

/** Within a text that somebody wrote, the quotation marks would stand behind a "\\". */
function findTimestamp(line: Buffer): string | string[] {
  const key = line.indexOf(TIMESTAMP);
  if (key < 0) return [];
  const start = key + TIMESTAMP.length;
  return /^ *"([^"]+)"/.exec(line.toString('latin1', start, start + TIMESTAMP_LENGTH))?.[1] ?? [];
}

function countImageRefs(content: Buffer): number {
  let count = 0;
  for (let at = content.indexOf(IMAGE_REFS); at >= 0; at = content.indexOf(IMAGE_REFS, at + 1)) count += 1;
  return count;
}
