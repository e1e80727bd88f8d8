/*
 * Fits the general `useErrand` to downloads. The same callback serves as `onDone` and as
 * `announce`, and the paths in CHANGED_BY_MODELS are passed along as what a download changes.
 */
import { useErrand } from '#lib/work/use-errand.js';
import type { DownloadStreamEvent } from '#shared/models/local-models.js';
import { CHANGED_BY_MODELS } from './use-local-models.js';

type DownloadDone = Extract<DownloadStreamEvent, { type: 'done' }>;
type DownloadProgress = { uri?: string; percent?: number; phase?: string };

type Options = {
  name: 'model-download' | 'vision-runtime';
  path: string;
  failure: string;
  onDone: (done: DownloadDone) => void;
};

/** One download at a time, with the progress that the server reports. */
export function useDownload({ name, ...options }: Options) {
  const { isRunning, isStopping, progress, start, stop } = useErrand<DownloadDone, DownloadProgress>(name, {
    ...options,
    announce: options.onDone,
    changes: CHANGED_BY_MODELS,
  });
  // `progress` doubles as the sign that a download runs: null means none. The 0 comes first in the
  // object, so it holds only until a reported percent replaces it.
  return {
    progress: isRunning ? { percent: 0, ...progress } : null,
    isStopping,
    start: (body?: { modelUri: string; mmprojUri?: string }) => start(body),
    stop,
  };
}
