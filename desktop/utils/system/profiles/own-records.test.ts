/*
 * Checks that records of background work reach only the profile they belong to. Job history, last
 * consolidation and nightly runs are opened together for a given profile, filled through one
 * helper and read back through another. Every test gets a fresh root, in which all profiles share
 * one logs folder, so the separation has to come from the active profile's id.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createLastConsolidation } from '../../jobs/consolidation/last-consolidation.js';
import { createRunHistory } from '../../jobs/dream-cycle/run-history.js';
import type { BackgroundJob } from '../../jobs/registry/background-job.js';
import { createJobHistory } from '../../jobs/registry/job-history.js';
import { createOwnRecords } from './own-records.js';
import { createProfileRegistry } from './profile-registry.js';

let root: string;
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'own-records-'));
  for (const folder of ['logs', 'users']) await mkdir(join(root, folder));
});
afterEach(() => rm(root, { recursive: true }));

/**
 * Registers the profile under the users folder, which the second test uses to go from one known
 * profile to two.
 */
const createProfile = (id: string) =>
  createProfileRegistry({ profilesRoot: join(root, 'users') }).create({ id, name: id });

/** The application as it is started for somebody, with what it tells of past work. */
function openFor(activeProfileId: string) {
  // Apart from the id, everything here is the same for each profile opened in a test.
  const profile = { activeProfileId, KESTRELBAY_ROOT: root, debugLogPath: join(root, 'logs', 'debug.log') };
  const path = join(root, 'logs', 'job-history.jsonl');
  const jobs = createJobHistory({ path, ownRecords: createOwnRecords(profile) });
  const consolidation = createLastConsolidation(profile);
  const nights = createRunHistory({ ...profile, memoryManager: { getMemory: async () => undefined } });
  return {
    async work(name: string) {
      const job = { id: name, createdAt: new Date().toISOString(), logs: [] } as unknown as BackgroundJob;
      await jobs.appendJobHistory(job, 'completed');
      await consolidation.save({ model: name } as never);
      await nights.saveSummary({ trigger: name } as never, () => {});
    },
    async tell() {
      return {
        jobs: (await jobs.readJobHistory()).map(({ id }) => id),
        consolidation: await consolidation.read(),
        lastNight: await nights.readLastSummary(),
        nights: await nights.readLastRuns(5),
      };
    },
  };
}

const whatIsToldOf = (name: string) => ({
  jobs: [name],
  consolidation: { model: name },
  lastNight: { trigger: name },
  nights: [{ trigger: name }],
});
const NOTHING = { jobs: [], consolidation: null, lastNight: null, nights: [] };

test('each profile is told of its own background work, also after that of another', async () => {
  // Both are opened before any work is done. Ada is read again after Bo has worked, which would
  // show if his records had replaced hers.
  const [ada, bo] = [openFor('ada'), openFor('bo')];
  await ada.work('by Ada');
  expect(await bo.tell()).toEqual(NOTHING);
  await bo.work('by Bo');
  expect(await ada.tell()).toEqual(whatIsToldOf('by Ada'));
  expect(await bo.tell()).toEqual(whatIsToldOf('by Bo'));
});

test('what names no profile is told to the only person alone', async () => {
  // The entry carries no profile, and neither does the consolidation file below.
  const entry = { id: 'old', finishedAt: new Date().toISOString() };
  await writeFile(join(root, 'logs', 'job-history.jsonl'), `${JSON.stringify(entry)}\n`);
  await writeFile(join(root, 'logs', 'last-consolidation-summary.json'), '{"model":"old"}');
  await createProfile('ada');
  // Only the two kinds of record written above are compared; the nightly runs are left open.
  expect(await openFor('ada').tell()).toMatchObject({ jobs: ['old'], consolidation: { model: 'old' } });
  // With a second profile the owner is no longer certain, so the same files are now withheld even
  // from Ada.
  await createProfile('bo');
  expect(await openFor('ada').tell()).toEqual(NOTHING);
});
