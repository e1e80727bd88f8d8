import { resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { startBuiltApplication } from '../end-to-end/built-application.js';
import { startFakeProvider } from '../fake-provider.js';
import { averageMs, type Measure } from './measures.js';
import { watchApplication } from './watch-application.js';

const CALM_MS = 10;
const MAX_LOOKS = 100;

/** One night over all memories, and what a user who is still awake notices of it. */
export async function measureDreamCycle(memoryPath: string): Promise<Measure[]> {
  const dataRoot = resolve(memoryPath, '..', '..', '..');
  const provider = await startFakeProvider();
  const application = startBuiltApplication({ dataRoot, userDataDir: '' }, provider.env);
  try {
    const api = await application.connect();
    await api('/settings/keys', { anthropicApiKey: 'sk-ant-bench' });
    // Opening the store has a row of its own, and what else a start does has no part in this.
    await (await api('/jobs/dream/stats')).text();
    const ask = async () => (await api('/settings')).text();
    for (let look = 0; look < MAX_LOOKS && (await averageMs(20, ask)) > CALM_MS; look++) await delay(100);
    const watch = watchApplication(api, application.pid);
    const options = { _trigger: 'nightly' };
    let { job } = await (await api('/jobs/start', { type: 'dream-cycle', options })).json();
    while (job.status === 'running') {
      await delay(200);
      ({ job } = await (await api(`/jobs/${job.id}`)).json());
    }
    const { longestAnswerMs, peakMegabytes } = await watch.end();
    if (!job.result?.llmArchived) throw new Error(`The night came to nothing: ${JSON.stringify(job.logs)}`);
    return [
      { name: 'longest wait during a Dream Cycle', value: longestAnswerMs, unit: 'ms', target: 100 },
      { name: 'memory of the application meanwhile', value: peakMegabytes, unit: 'MB', target: 1500 },
    ];
  } finally {
    await application.quit();
    await provider.stop();
  }
}
