import { createRequire } from 'node:module';
import { runInWorker } from '#base/processes/run-in-worker.js';
import workerSource from './heif-worker.cjs?raw';

/** Pixels of four bytes each: red, green, blue, alpha. */
type DecodedPhoto = { width: number; height: number; data: Uint8ClampedArray };

/** Decodes the photos of phones, whose compression the image library does not know. */
export async function decodeHeif(bytes: Uint8Array): Promise<DecodedPhoto> {
  const decoderPath = createRequire(import.meta.url).resolve('heic-decode');
  // The script gives no other answer.
  return (await runInWorker(workerSource, { input: { decoderPath, bytes } })) as DecodedPhoto;
}
