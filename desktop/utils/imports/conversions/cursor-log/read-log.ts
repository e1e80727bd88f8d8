import type { DebugLog } from '#base/debug-log.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';
import { readPieces } from '#store/shards/growing-file.js';

/** A step through a log: a record, or something between records. The log is done with up to `end`, in bytes. */
type LogStep = { record?: JsonRecord; end: number };

const LINE_FEED = 0x0a;
const CARRIAGE_RETURN = 0x0d;
/** What is still no record after so many characters never becomes one. */
const MAX_RECORD_LENGTH = 500_000;

/**
 * Reads the records of a log that another program writes at the same time, each on one line or on several. A record
 * that is not complete yet is no step, so that the next reading finds it whole.
 */
export async function* readLog(file: number, start: number, debugLog: DebugLog): AsyncGenerator<LogStep> {
  let collected = '';
  const slices = createWorkSlices();
  for await (const { text, end } of readLines(file, start)) {
    if (slices.isOver()) await slices.next();
    if (!collected && !text.trimStart().startsWith('{')) {
      yield { end };
      continue;
    }
    collected += `${text}\n`;
    const record = parseWhole(collected) ?? parseNextRecord(text);
    if (!record && collected.length < MAX_RECORD_LENGTH) continue;
    if (!record) debugLog('[cursor import] passed over a record that cannot be read');
    collected = '';
    yield { record, end };
  }
}

/** The text grows line by line, and most of the tries would fail. */
function parseWhole(text: string): JsonRecord | undefined {
  return text.trimEnd().endsWith('}') ? parseRecord(text) : undefined;
}

/** After a record that a crash has cut short. Within one, no line of a turn's own stands at the margin. */
function parseNextRecord(line: string): JsonRecord | undefined {
  const record = line.startsWith('{') ? parseWhole(line) : undefined;
  return record?.content === undefined ? undefined : record;
}

async function* readLines(file: number, start: number): AsyncGenerator<{ text: string; end: number }> {
  let pieceStart = start;
  // A piece ends with a line feed, so that no line end is cut in two.
  for await (const piece of readPieces(file, start)) {
    for (let lineStart = 0; lineStart < piece.length; ) {
      let lineEnd = lineStart;
      while (lineEnd < piece.length && !isLineEnd(piece[lineEnd])) lineEnd += 1;
      const text = piece.toString('utf8', lineStart, lineEnd);
      const isPair = piece[lineEnd] === CARRIAGE_RETURN && piece[lineEnd + 1] === LINE_FEED;
      lineStart = Math.min(lineEnd + (isPair ? 2 : 1), piece.length);
      yield { text, end: pieceStart + lineStart };
    }
    pieceStart += piece.length;
  }
}

function isLineEnd(byte: number | undefined): boolean {
  return byte === LINE_FEED || byte === CARRIAGE_RETURN;
}
