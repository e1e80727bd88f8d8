import { open } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { noteFileChange } from './file-changes.js';
import { makeFolder } from './make-folder.js';
import { parseJson } from './parse-json.js';
import { fileQueue } from './work-queue.js';

type AppendOptions = {
  /** For what must outlast a power cut. It takes as long as the disk does, some milliseconds. */
  isFlushed?: boolean;
};

type Batch = { text: string; isFlushed: boolean; written: Promise<void> };

/** For each file what is written next. Who comes while the file is busy joins in, so that one flush serves all. */
const nextBatches = new Map<string, Batch>();

/** Appends one record as a line of its own, also when a crash cut the last line short. */
export async function appendJsonLine(path: string, record: unknown): Promise<void> {
  await appendJsonLines(path, [record]);
}

export function appendJsonLines(
  path: string,
  records: unknown[],
  { isFlushed = false }: AppendOptions = {},
): Promise<void> {
  const key = resolve(path);
  const text = records.map((record) => `${JSON.stringify(record)}\n`).join('');
  const next = nextBatches.get(key);
  if (next) {
    next.text += text;
    next.isFlushed ||= isFlushed;
    return next.written;
  }
  const written: Promise<void> = fileQueue.run(key, () => {
    nextBatches.delete(key);
    return appendBatch(path, batch);
  });
  const batch: Batch = { text, isFlushed, written };
  nextBatches.set(key, batch);
  return written;
}

async function appendBatch(path: string, { text, isFlushed }: Batch): Promise<void> {
  await makeFolder(dirname(path));
  const file = await open(path, 'a+');
  try {
    const { size } = await file.stat();
    try {
      await file.appendFile((await endsMidLine(file, size)) ? `\n${text}` : text);
    } catch (error) {
      // A full disk may have taken some of the lines, and their writers will bring all of them again.
      await file.truncate(size).catch(() => {});
      throw error;
    }
    if (isFlushed) await file.datasync();
  } finally {
    await file.close();
    noteFileChange(path);
  }
}

/** Makes sure that what was appended without a flush outlasts a power cut. */
export function flushFile(path: string): Promise<void> {
  return fileQueue.run(resolve(path), async () => {
    // Some systems flush only what is open for writing.
    const file = await open(path, 'r+');
    try {
      await file.datasync();
    } finally {
      await file.close();
    }
  });
}

async function endsMidLine(file: Awaited<ReturnType<typeof open>>, size: number): Promise<boolean> {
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
      records.push(parseJson(line));
    } catch {
      // One damaged line must not hide the others.
    }
  }
  return records;
}
