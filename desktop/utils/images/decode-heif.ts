import { createRequire } from 'node:module';
import { Worker } from 'node:worker_threads';
import workerSource from './heif-worker.cjs?raw';

/** Pixels of four bytes each: red, green, blue, alpha. */
type DecodedPhoto = { width: number; height: number; data: Uint8ClampedArray };

/** Decodes the photos of phones, whose compression the image library does not know. */
export function decodeHeif(bytes: Uint8Array): Promise<DecodedPhoto> {
  const decoderPath = createRequire(import.meta.url).resolve('heic-decode');
  return new Promise((resolve, reject) => {
    const worker = new Worker(workerSource, { eval: true, workerData: { decoderPath, bytes } });
    worker.once('message', resolve);
    worker.once('error', reject);
    worker.once('exit', () => reject(new Error('The decoder ended early')));
  });
}
