/*
 * Sets up the timeline routes for tests, with a fake provider in the model's place. Importing the
 * module starts that provider once, while each call of startTimeline opens a store and starts a
 * server. The returned helpers act mostly through HTTP, and the change log and proposals file show
 * what the routes did besides answering.
 */
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, vi } from 'vitest';
import type { TimelineScanStatus } from '#shared/profile/timeline.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import type { SettingsValues } from '../../settings/settings.js';
import { createTestSettings } from '../../settings/test-settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createWindowTopics } from '../../utils/system/window-topics/window-topics.js';
import { createTimelineRoutes } from './index.js';

const stores = createTestStore();
export const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

/** What the model was told in the last call. */
export const lastPrompt = () => JSON.stringify(provider.requests.at(-1)?.body).replaceAll('\\n', '\n');

/** The timeline of a new profile. */
export async function startTimeline(changes: Partial<SettingsValues> = {}) {
  const { memory, basePath } = await stores.open();
  // Spread last, so a test can replace the preset key as well.
  const settingsManager = createTestSettings(basePath, { anthropicApiKey: 'a', ...changes });
  const { writeText } = createTestWriter({
    getSettings: settingsManager.getSettings,
    baseUrls: provider.baseUrls,
  });
  const changeLog: string[] = [];
  const router = createTimelineRoutes({
    KESTRELBAY_ROOT: dirname(basePath),
    errands: createTestErrands(),
    memoryManager: memory,
    // What a test leaves out, the code under test does not use.
    settingsManager: settingsManager as never,
    getKeystoneBaseDir: () => basePath,
    // Joins the parts of a change into one string, so a test can compare plain lines.
    recordChange: (...change) => void changeLog.push(change.join(': ')),
    writeText,
    debugLog() {},
    windowTopics: createWindowTopics(),
  });
  const api = await startTestServer(router);

  return {
    api,
    memory,
    basePath,
    changeLog,
    getSettings: settingsManager.getSettings,
    // The query must bring its own question mark.
    listEvents: async (query = '') => (await api.get(`/timeline/events${query}`)).body.events,
    listProposals: async () => (await api.get('/timeline/proposals')).body.proposals,
    // The file lies beside the base folder, in the directory that the routes get as their root.
    readProposalsFile: async () =>
      JSON.parse(await readFile(join(dirname(basePath), 'timeline-proposals.json'), 'utf8')),
    // The extra fields come last and can override the defaults. The status is checked here, so a
    // failed setup shows at once.
    async addEvent(content: string, eventDate = '2020', eventPrecision = 'year', fields: object = {}) {
      const answer = await api.post('/timeline/events', { content, eventDate, eventPrecision, ...fields });
      expect(answer).toMatchObject({ status: 200 });
      return answer.body.event;
    },
    /** Answers the status at the end. */
    async scan(mode: string): Promise<TimelineScanStatus> {
      const started = await api.post('/timeline/scan', { mode });
      // A misspelt mode fails here, because the route would answer 'full' for it.
      expect(started.body).toEqual({ jobId: expect.any(String), mode });
      // Asks again until the assertions hold, for ten seconds at most. Comparing the job's id
      // keeps the end of an earlier scan from passing for this one.
      return vi.waitFor(async () => {
        const { body } = await api.get('/timeline/scan/status');
        expect(body).toMatchObject({ running: false, jobId: started.body.jobId });
        return body;
      }, 10_000);
    },
  };
}
