import { type FileHandle, open } from 'node:fs/promises';
import { rm } from '#base/files/rename-and-remove.js';
import { runInWorker } from '#base/processes/run-in-worker.js';
import type { HubFile } from './model-hub.js';
import { receiveFrom } from './receive-file.js';
import hashSource from './sha256-worker.cjs?raw';

type Options = {
  signal: AbortSignal;
  /** Told how much there is of the file, with what was there before. */
  onBytes: (received: number) => void;
};

const SHA256 = /^[0-9a-f]{64}$/;

/** Adds to a file what is still missing of it. What turns out to be another one than the hub has announced is removed. */
export async function downloadFile(remote: HubFile, path: string, options: Options): Promise<void> {
  const file = await open(path, 'a');
  let received: number;
  try {
    received = await addRest(remote, file, options);
    await file.sync();
  } finally {
    await file.close();
  }
  const isSound =
    (remote.size === null || received === remote.size) &&
    (!SHA256.test(remote.version) ||
      remote.version === (await runInWorker(hashSource, { input: { path }, signal: options.signal })));
  if (isSound) return;
  await rm(path);
  throw new Error(`${remote.fileName} has not arrived as it is at the hub. Download it again.`);
}

/** Answers how long the file is now. */
async function addRest(remote: HubFile, file: FileHandle, { signal, onBytes }: Options): Promise<number> {
  const { size } = remote;
  let received = (await file.stat()).size;
  // Where nobody knows how long the file is, nobody knows what is missing.
  if (received > (size ?? 0)) {
    await file.truncate();
    received = 0;
  }
  onBytes(received);
  for await (const chunk of receiveFrom(remote, received, signal)) {
    await file.appendFile(chunk);
    received += chunk.length;
    onBytes(received);
    if (size !== null && received > size) break;
  }
  return received;
}
