import { createRequire } from 'node:module';
import { runInWorker } from '#base/processes/run-in-worker.js';
import { readSymbols } from '#shared/texts/symbol-fonts.js';
import workerSource from './word-worker.cjs?raw';

const TIME_LIMIT = { ms: 30_000, message: 'The document takes too long to read' };
const MAX_MEMORY_MB = 1024;

/** Older Office programs keep all their files in this container. */
export function isOldOffice(bytes: Buffer): boolean {
  return bytes.toString('hex', 0, 4) === 'd0cf11e0';
}

/** The text of a document from before 2007. Rejects for one of another program. */
export async function readOldWordText(bytes: Buffer): Promise<string> {
  const readerPath = createRequire(import.meta.url).resolve('word-extractor');
  const options = { input: { readerPath, bytes }, timeLimit: TIME_LIMIT, maxMemoryMb: MAX_MEMORY_MB };
  try {
    const text = String(await runInWorker(workerSource, options));
    // The library names no fonts. These signs are mostly those that Word itself inserts.
    return text.replace(/[\uF020-\uF0FF]+/g, (signs) => readSymbols(signs, 'Wingdings'));
  } catch {
    // What the library says of it means nothing to anybody else.
    throw new Error('This is not a Word document, or it is damaged');
  }
}
