import { create } from 'zustand';
import type { DownloadStreamEvent } from '../../../shared/models/local-models.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { readServerSentEvents } from '../lib/server-sent-events.js';

type DownloadProgress = { uri?: string; percent: number; phase?: string };
type DownloadDone = Extract<DownloadStreamEvent, { type: 'done' }>;

type Options = {
  path: string;
  /** Told when the server gives no reason. */
  failure: string;
  onDone: (event: DownloadDone) => void;
  onError: (message: string) => void;
};

type Running = { progress: DownloadProgress; caller: AbortController };

/** By path. A download takes long, so it is still known when the user has been elsewhere meanwhile. */
const useRunning = create<Record<string, Running | undefined>>(() => ({}));

/** One download at a time, with the progress that the server reports. */
export function useDownload({ path, failure, onDone, onError }: Options) {
  const running = useRunning((state) => state[path]);

  async function start(body?: { modelUri: string; mmprojUri?: string }) {
    const uri = body?.modelUri;
    const caller = new AbortController();
    const show = (progress: DownloadProgress) => useRunning.setState({ [path]: { progress, caller } });
    show({ uri, percent: 0 });
    try {
      const done = await follow(body, caller.signal, (percent, phase) => show({ uri, percent, phase }));
      onDone(done);
    } catch (error) {
      if (!caller.signal.aborted) onError(errorMessage(error));
    }
    useRunning.setState({ [path]: undefined });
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
    });
    if (!response.ok || !response.body) throw new Error(failure);
    for await (const received of readServerSentEvents(response.body)) {
      // Written by our own server; the type is shared with it.
      const event = received as DownloadStreamEvent;
      if (event.type === 'progress') onProgress(event.percent ?? 0, event.phase);
      if (event.type === 'done') return event;
      if (event.type === 'error') throw new Error(event.error ?? failure);
    }
    // The connection broke off.
    throw new Error(failure);
  }

  return { progress: running?.progress ?? null, start, stop: () => running?.caller.abort() };
}
