import { expect, test, vi } from 'vitest';
import { mapProviders } from '#shared/models/catalog.js';
import type { OnboardingStats } from './checklist-sections.js';
import { buildOnboardingProgress } from './onboarding-progress.js';

const stored = new Map<string, string>();
vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null });

const NO_KEYSTONES = { approved: [], pending: [], deniedRevisions: [] };
const PROPOSED = { id: 'cello', content: 'Plays the cello' };

/** What the server tells of a new user. */
const NOTHING: OnboardingStats = {
  userName: null,
  apiKeys: mapProviders(() => ''),
  memory: null,
  projects: [],
  keystones: NO_KEYSTONES,
  notebookPageCount: 0,
  latestNews: null,
  has: {
    localModels: false,
    documents: false,
    mcpServers: false,
    customNodes: false,
    contentPieces: false,
    scheduledTasks: false,
    lumoraChats: false,
  },
  completedTutorials: new Set(),
};

test.each<[what: string, Partial<OnboardingStats>, flag: string, done: string[]]>([
  ['nothing yet', {}, '', []],
  ['a proposed keystone', { keystones: { ...NO_KEYSTONES, pending: [PROPOSED] } }, '', ['add-keystones']],
  ['a local model', { has: { ...NOTHING.has, localModels: true } }, '', ['connect-provider']],
  ['the tour', { completedTutorials: new Set(['system-setup']) }, '', ['tutorial-system-setup']],
  ['a first answer', {}, 'true', ['first-conversation']],
  ['a flag that says something else', {}, '1', []],
])('%s ticks off what it should', (_what, change, flag, done) => {
  stored.set('kestrelbay-first-conversation-done', flag);
  const sections = buildOnboardingProgress({ ...NOTHING, ...change });
  const items = sections.flatMap(({ items }) => items);
  expect(items.filter(({ completed }) => completed).map(({ id }) => id)).toEqual(done);
});
