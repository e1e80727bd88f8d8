import { open, stat } from 'node:fs/promises';
import type { ConverterConversation } from '#shared/exports/converter.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';
import { withoutDeletedLines } from '#store/shards/deleted-lines.js';
import { readPieces, splitLines } from '#store/shards/growing-file.js';
import { findTitle, toTitle } from './parse-conversation.js';

type Summary = Omit<ConverterConversation, 'filename' | 'isConverted'>;

const SPACE = 0x20;

/**
 * What the list of conversations tells of a file; of one that cannot be read, its name, and null for one of which the user
 * has deleted all. Only the first and the last
 * message are parsed: there may be thousands.
 */
export async function summarizeConversationFile(path: string, filename: string): Promise<Summary | null> {
  const name = filename.replace(/\.jsonl$/, '');
  const nothing: Summary = {
    title: toTitle(name),
    messageCount: 0,
    imageCount: 0,
    firstTimestamp: null,
    lastTimestamp: null,
    sizeBytes: await stat(path).then(
      ({ size }) => size,
      () => 0,
    ),
  };
  return readSummary(path, name, nothing).catch(() => nothing);
}

async function readSummary(path: string, name: string, nothing: Summary): Promise<Summary | null> {
  let { messageCount, imageCount } = nothing;
  let first: JsonRecord | undefined;
  let lastLine = '';
  const file = await open(path);
  try {
    for await (const whole of readPieces(file.fd)) {
      const piece = withoutDeletedLines(whole);
      const lines = [...splitLines(piece)].filter(isWritten);
      if (messageCount === 0 && lines[0]) first = parseRecord(lines[0].toString());
      messageCount += lines.length;
      imageCount += countImageRefs(piece);
      lastLine = lines.at(-1)?.toString() ?? lastLine;
    }
  } finally {
    await file.close();
  }
  if (messageCount === 0 && nothing.sizeBytes > 0) return null;
  return {
    ...nothing,
    title: textOf(first?.conversationTitle) || findTitle(first ?? {}, name) || nothing.title,
    messageCount,
    imageCount,
    firstTimestamp: textOf(first?.timestamp) || null,
    lastTimestamp: textOf(parseRecord(lastLine)?.timestamp) || null,
  };
}

function isWritten(line: Buffer): boolean {
  return line.some((byte) => byte > SPACE);
}

function countImageRefs(piece: Buffer): number {
  let count = 0;
  for (let at = piece.indexOf('"imageRefs"'); at >= 0; at = piece.indexOf('"imageRefs"', at + 1)) count += 1;
  return count;
}
