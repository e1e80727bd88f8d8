/*
 * Downloads a model, or the projector that goes with one, into `modelsDir`. Both entry points
 * describe the wanted files first and hand them to `download`, which drops those already there in
 * full size, claims the rest with `unfinished.begin` and releases them with `unfinished.end`. In
 * between, `fetchFiles` fills a part file for each and renames them only after the last has
 * arrived. Running calls sit in the set `running`, through which `cancelAll` stops them and waits
 * for their cleanup.
 */
import { mkdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { rename } from '#base/files/rename-and-remove.js';
import { requireRoom } from '#base/files/require-room.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { OnProgress } from '../local-inference-types.js';
import { downloadFile } from './download-file.js';
import { describeFile, findModelFiles, type HubFile } from './model-hub.js';
import { projectorOf } from './model-names.js';
import { createUnfinishedDownloads, partOf } from './unfinished-downloads.js';

const REPORT_INTERVAL_MS = 250;
const DISK_FULL: readonly unknown[] = ['ENOSPC', 'EDQUOT'];

type Download = {
  files: HubFile[];
  /** By which the user can go on with it another time. Without it, nothing is left of one that fails. */
  modelUri: string | null;
  onProgress?: OnProgress;
  signal: AbortSignal;
};

/** Fetches models from the hub. */
export function createModelDownloads({ modelsDir, debugLog }: { modelsDir: string; debugLog: DebugLog }) {
  const unfinished = createUnfinishedDownloads(modelsDir);
  const running = new Set<{ abort: AbortController; ended: Promise<unknown> }>();
  const pathOf = (name: string) => join(modelsDir, name);

  function downloadModel(modelUri: string, onProgress?: OnProgress, signal?: AbortSignal): Promise<string> {
    return run(signal, async (whole) => {
      const files = await findModelFiles(modelUri, whole);
      await download({ files, modelUri, onProgress, signal: whole });
      return files[0]!.fileName;
    });
  }

  /** Two models may have projectors of the same name at the hub, so each is stored under its model's. */
  function downloadMmproj(
    url: string,
    pairedToFilename: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
  ): Promise<string> {
    const target = projectorOf(pairedToFilename);
    return run(signal, async (whole) => {
      const files = [await describeFile(url, target, whole)];
      await download({ files, modelUri: null, onProgress, signal: whole });
      return target;
    });
  }

  /** What can be ended with all others. */
  async function run(
    signal: AbortSignal | undefined,
    start: (signal: AbortSignal) => Promise<string>,
  ): Promise<string> {
    const abort = new AbortController();
    const result = start(signal ? AbortSignal.any([signal, abort.signal]) : abort.signal);
    // Does not reject, so `cancelAll` can wait for failed and aborted downloads alike; the caller
    // still gets the error through `result`.
    const entry = { abort, ended: result.catch(() => {}) };
    running.add(entry);
    try {
      return await result;
    } finally {
      running.delete(entry);
    }
  }

  async function download({ files, modelUri, onProgress, signal }: Download): Promise<void> {
    await mkdir(modelsDir, { recursive: true });
    const sizes = await Promise.all(files.map(({ fileName }) => readSize(pathOf(fileName))));
    // A file of unknown size is fetched every time. Otherwise only the size counts: with 800 bytes
    // at the hub, a stored file of 800 is skipped, while one of 500 or an absent one, read as 0,
    // is fetched.
    const missing = files.filter(({ size }, index) => size === null || size !== sizes[index]);
    // Stands before the `try`: if another download holds one of these files, `begin` throws, and
    // `end` here would delete the parts that one is writing.
    await unfinished.begin(missing, modelUri);
    let isToGoOn = false;
    try {
      await fetchFiles(missing, createReport(missing, onProgress), signal);
    } catch (error) {
      // An abort throws here, before `isToGoOn` can turn true, so a cancelled download loses its
      // parts. A failed one keeps them if it has a `modelUri` and the disk is not full.
      signal.throwIfAborted();
      // What fills the disk must not stay there.
      isToGoOn = modelUri !== null && !DISK_FULL.includes(recordOf(error).code);
      throw error;
    } finally {
      await unfinished.end(missing, { isToGoOn });
    }
  }

  async function fetchFiles(files: HubFile[], report: Report, signal: AbortSignal): Promise<void> {
    const present = await Promise.all(files.map(({ fileName }) => readSize(pathOf(partOf(fileName)))));
    // Only what still has to come needs room: files of 100 and 50 bytes, with 30 of the first
    // already in its part, need 120.
    const missingBytes = files.reduce((sum, { size }, index) => sum + (size ?? 0) - present[index]!, 0);
    await requireRoom(modelsDir, missingBytes, 'this download');
    for (const file of files) {
      const onBytes = (received: number) => report(file, received);
      await downloadFile(file, pathOf(partOf(file.fileName)), { signal, onBytes });
      debugLog('[local-inference] A file of a model has arrived');
    }
    // A model of several files is none before the last one is there.
    for (const { fileName } of files) await rename(pathOf(partOf(fileName)), pathOf(fileName));
  }

  async function cancelAll(): Promise<void> {
    // A copy, since each download removes itself from `running` as it ends.
    const downloads = [...running];
    for (const { abort } of downloads) abort.abort();
    await Promise.all(downloads.map(({ ended }) => ended));
    if (downloads.length > 0) debugLog('[local-inference] Download cancelled');
  }

  return {
    downloadModel,
    downloadMmproj,
    cancelAll,
    listUnfinished: unfinished.list,
    removeUnfinished: unfinished.remove,
  };
}

type Report = (file: HubFile, received: number) => void;

/** Tells how much there is of all files together, a few times a second and at the end. */
function createReport(files: HubFile[], onProgress: OnProgress = () => {}): Report {
  const receivedOf = new Map<HubFile, number>();
  const totalSize = files.reduce((sum, { size }) => sum + (size ?? 0), 0);
  let lastMs = 0;
  return (file, received) => {
    // `received` replaces the file's last count, so it must be a running total, not the size of a
    // chunk.
    receivedOf.set(file, received);
    const downloadedSize = [...receivedOf.values()].reduce((sum, bytes) => sum + bytes, 0);
    if (performance.now() - lastMs < REPORT_INTERVAL_MS && downloadedSize !== totalSize) return;
    lastMs = performance.now();
    // Files of unknown size add nothing to the total; if no size is known, the percentage stays 0.
    const percent = totalSize > 0 ? Math.round((downloadedSize * 100) / totalSize) : 0;
    onProgress({ downloadedSize, totalSize, percent });
  };
}

/** 0 for a file that is not there. */
function readSize(path: string): Promise<number> {
  return stat(path).then(
    ({ size }) => size,
    () => 0,
  );
}
