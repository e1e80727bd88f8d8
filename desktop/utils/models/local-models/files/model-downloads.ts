import { mkdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { DebugLog } from '../../../../../src/backend/base/debug-log.js';
import { moveFile } from '../../../../../src/backend/base/files/move-file.js';
import type { OnProgress } from '../local-inference-types.js';
import { projectorOf } from './model-names.js';

const MEBIBYTE = 1024 ** 2;

type Download = {
  uri: string;
  /** Where the address gives none, or one that could belong to another file. */
  fileName?: string;
  onProgress?: OnProgress;
  signal?: AbortSignal;
};

/** Fetches models from the hub. Until a file is complete, it bears a name that is no model's. */
export function createModelDownloads({ modelsDir, debugLog }: { modelsDir: string; debugLog: DebugLog }) {
  const running = new Map<string, { abort: AbortController; ended: Promise<unknown> }>();

  function downloadModel(uri: string, onProgress?: OnProgress, signal?: AbortSignal): Promise<string> {
    return once(uri, signal, async (whole) => basename(await fetchFile({ uri, onProgress, signal: whole })));
  }

  /** Two models may have projectors of the same name at the hub, so each is stored under its model's. */
  function downloadMmproj(
    uri: string,
    pairedToFilename: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
  ): Promise<string> {
    const target = projectorOf(pairedToFilename);
    return once(target, signal, async (whole) => {
      const path = await fetchFile({ uri, fileName: `${target}.new`, onProgress, signal: whole });
      await moveFile(path, join(modelsDir, target));
      debugLog(`[local-inference] Projector paired: ${target}`);
      return target;
    });
  }

  /** Two downloads into the same file would spoil it. */
  async function once(
    key: string,
    signal: AbortSignal | undefined,
    download: (signal: AbortSignal) => Promise<string>,
  ): Promise<string> {
    if (running.has(key)) throw new Error('This file is already being downloaded.');
    const abort = new AbortController();
    const result = download(signal ? AbortSignal.any([signal, abort.signal]) : abort.signal);
    running.set(key, { abort, ended: result.catch(() => {}) });
    try {
      return await result;
    } finally {
      running.delete(key);
    }
  }

  async function fetchFile({ uri, fileName, onProgress, signal }: Download & { signal: AbortSignal }) {
    await mkdir(modelsDir, { recursive: true });
    const { createModelDownloader } = await import('node-llama-cpp');
    const downloader = await createModelDownloader({
      modelUri: uri,
      dirPath: modelsDir,
      fileName,
      showCliProgress: false,
      onProgress: ({ downloadedSize, totalSize }) => {
        const percent = totalSize > 0 ? Math.round((downloadedSize * 100) / totalSize) : 0;
        onProgress?.({ downloadedSize, totalSize, percent });
      },
    });
    debugLog(`[local-inference] Downloading ${uri}, ${Math.round(downloader.totalSize / MEBIBYTE)} MB`);
    try {
      const path = await downloader.download({ signal });
      signal.throwIfAborted();
      return path;
    } catch (error) {
      if (!signal.aborted) throw error;
      await downloader.cancel({ deleteTempFile: true });
      throw signal.reason;
    }
  }

  async function cancelAll(): Promise<void> {
    const downloads = [...running.values()];
    for (const { abort } of downloads) abort.abort();
    await Promise.all(downloads.map(({ ended }) => ended));
    if (downloads.length > 0) debugLog('[local-inference] Download cancelled');
  }

  return { downloadModel, downloadMmproj, cancelAll };
}
