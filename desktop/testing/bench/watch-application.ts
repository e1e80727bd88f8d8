import { setTimeout as delay } from 'node:timers/promises';
import type { BuiltApplication } from '../end-to-end/built-application.js';
import { readMegabytes } from './measures.js';

type Api = Awaited<ReturnType<BuiltApplication['connect']>>;

/** Asks for something small all the time, as an open window does. */
export function watchApplication(api: Api, pid: number) {
  let isOver = false;
  let longestAnswerMs = 0;
  let peakMegabytes = 0;

  async function watch() {
    while (!isOver) {
      const startedAt = performance.now();
      await (await api('/settings')).text();
      longestAnswerMs = Math.max(longestAnswerMs, performance.now() - startedAt);
      peakMegabytes = Math.max(peakMegabytes, readMegabytes(pid));
      await delay(20);
    }
  }

  const watching = watch();
  return {
    async end() {
      isOver = true;
      await watching;
      return { longestAnswerMs, peakMegabytes };
    },
  };
}
