import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY_MS } from '#shared/values/durations.js';
import { writeText } from './generate-text.js';

export const FILE_COUNT = 100_000;
export const WORDS_EACH = 50;
const RECORDS_EACH = 5;
const TEN_YEARS_MS = 3650 * DAY_MS;

/** The conversations of ten years as an import leaves them: a file for each. */
export function generateManyFiles(memoryPath: string) {
  const folder = join(memoryPath, 'ChatGPT', 'imported');
  mkdirSync(folder, { recursive: true });
  const start = Date.now() - TEN_YEARS_MS;
  for (let file = 0; file < FILE_COUNT; file++) {
    const time = start + (file / FILE_COUNT) * TEN_YEARS_MS;
    const lines = Array.from({ length: RECORDS_EACH }, (_, place) => writeLine(file, place, time));
    writeFileSync(join(folder, `talk_${file}.jsonl`), lines.join(''));
  }
}

function writeLine(file: number, place: number, time: number): string {
  const speaker = place % 2 ? 'assistant' : 'user';
  const record = {
    id: randomUUID(),
    timestamp: new Date(time + place * 60_000).toISOString(),
    type: 'chat',
    content: writeText(file * RECORDS_EACH + place, WORDS_EACH),
    tags: ['source:chatgpt', `title:Talk ${file}`, `conversation:${file}`, `speaker:${speaker}`],
    schemaVersion: 1,
  };
  return `${JSON.stringify(record)}\n`;
}
