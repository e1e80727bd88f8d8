import { mkdir, open } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { fileQueue } from './work-queue.js';

/** Appends one record as a line of its own, also when a crash cut the last line short. */
export async function appendJsonLine(path: string, record: unknown): Promise<void> {
  await appendJsonLines(path, [record]);
}

export function appendJsonLines(path: string, records: unknown[]): Promise<void> {
  const text = records.map((record) => `${JSON.stringify(record)}\n`).join('');
  return fileQueue.run(resolve(path), async () => {
    await mkdir(dirname(path), { recursive: true });
    const file = await open(path, 'a+');
    try {
      await file.appendFile((await endsMidLine(file)) ? `\n${text}` : text);
    } finally {
      await file.close();
    }
  });
}

async function endsMidLine(file: Awaited<ReturnType<typeof open>>): Promise<boolean> {
  const { size } = await file.stat();
  if (size === 0) return false;
  const { buffer } = await file.read(Buffer.alloc(1), 0, 1, size - 1);
  return buffer[0] !== 0x0a;
}

/** The records of a JSON lines text; lines that do not parse, such as a torn last one, are passed over. */
export function parseJsonLines(text: string): unknown[] {
  const records: unknown[] = [];
  for (const line of text.split('\n')) {
    if (line.trim() === '') continue;
    try {
      records.push(JSON.parse(line));
    } catch {
      // One damaged line must not hide the others.
    }
  }
  return records;
}
