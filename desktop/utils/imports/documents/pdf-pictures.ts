import { createRequire } from 'node:module';
import { runInWorker } from '#base/processes/run-in-worker.js';
import openSource from './pdf-open.cjs?raw';
import workerSource from './pdf-pictures-worker.cjs?raw';
import { findPdfReader } from './pdf-text.js';

/** A model sees no more of a picture. */
const LONGEST_SIDE = 1568;
const DRAW_TIMEOUT_MS = 120_000;

/** Its first pages as JPEGs, for documents whose words cannot be read: scans, and fonts that do not tell their letters. */
export async function drawPdfPages(
  bytes: Uint8Array,
  mostPages: number,
): Promise<{ pageCount: number; pictures: Uint8Array[] }> {
  const encoderPath = createRequire(import.meta.url).resolve('sharp');
  const drawn = await runInWorker(openSource + workerSource, {
    input: { readerPath: findPdfReader(bytes), encoderPath, bytes, mostPages, longestSide: LONGEST_SIDE },
    timeLimit: { ms: DRAW_TIMEOUT_MS, message: 'The pages take too long to draw' },
  });
  // What our own script has sent.
  return drawn as { pageCount: number; pictures: Uint8Array[] };
}
