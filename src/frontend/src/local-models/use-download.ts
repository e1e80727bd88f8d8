import { create } from 'zustand';
import type { DownloadStreamEvent } from '../../../shared/models/local-models.js';
import { explainSilence, readRefusal } from '../lib/api.js';
import { readServerSentEvents } from '../lib/server-sent-events.js';
import { withStreamSlot } from '../lib/stream-slots.js';
import { toastFailure } from '../lib/use-attempts.js';
import { reloadLocalModels } from './use-local-models.js';

type DownloadProgress = { uri?: string; percent: number; phase?: string };
type DownloadDone = Extract<DownloadStreamEvent, { type: 'done' }>;

type Options = {
  path: string;
  failure: string;
  onDone: (event: DownloadDone) => void;
};

type Running = { progress: DownloadProgress; caller: AbortController };

/** By path. A download takes long, so it is still known when the user has been elsewhere meanwhile. */
const useRunning = create<Record<string, Running | undefined>>(() => ({}));

/** One download at a time, with the progress that the server reports. */
export function useDownload({ path, failure, onDone }: Options) {
  const running = useRunning((state) => state[path]);

  async function start(body?: { modelUri: string; mmprojUri?: string }) {
    const uri = body?.modelUri;
    const caller = new AbortController();
    const { signal } = caller;
    const show = (progress: DownloadProgress) => useRunning.setState({ [path]: { progress, caller } });
    show({ uri, percent: 0 });
    try {
      const showProgress = (percent: number, phase: string) => show({ uri, percent, phase });
      const done = await withStreamSlot(() => follow(body, signal, showProgress), { signal });
      onDone(done);
    } catch (error) {
      if (!caller.signal.aborted) toastFailure(error, failure);
    }
    useRunning.setState({ [path]: undefined });
    // Also of one that broke off, something may be there.
    void reloadLocalModels();
  }

  async function follow(
    body: object | undefined,
    signal: AbortSignal,
    onProgress: (percent: number, phase: string) => void,
  ): Promise<DownloadDone> {
    const response = await fetch(path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body ?? {}),
      signal,
    }).catch(explainSilence);
    if (!response.ok || !response.body) throw await readRefusal(response);
    for await (const received of readServerSentEvents(response.body)) {
      // Written by our own server; the type is shared with it.
      const event = received as DownloadStreamEvent;
      if (event.type === 'progress') onProgress(event.percent ?? 0, event.phase);
      if (event.type === 'done') return event;
      if (event.type === 'error') throw new Error(event.error);
    }
    throw new Error('The connection broke off');
  }

  return { progress: running?.progress ?? null, start, stop: () => running?.caller.abort() };
}
