import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../fake-provider.js';
import { hurryModels, PROVIDER_FAILURES } from './provider-failures.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const { get, post, patch, profileDir } = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5', processingModel: 'claude-sonnet-5' },
});

const LUMORA = join(profileDir, 'memories/Lumora/keystones.json');
const PROPOSAL = { id: 'p', content: 'I am patient.', proposedAt: '2026-01-01T00:00:00.000Z' };
const KEYSTONES = ['patient', 'curious', 'frank'].map((trait) => ({
  id: trait,
  content: `I am ${trait}.`,
  category: 'values',
  approvedAt: '2026-01-01T00:00:00.000Z',
}));
const KEPT = {
  bio: 'I sail.',
  draft: 'Boats float.',
  ikigai: 'I sail.',
  portrait: null,
  approved: KEYSTONES,
  pending: [PROPOSAL],
};
const LONG_TEXT = 'Boats float. '.repeat(20);
const ANSWERED = { question: 'Where?', answer: 'At sea.' };
let bioId: string;
let pieceId: string;

beforeAll(async () => {
  for (const content of ['Loves the open sea', 'Repairs old boats', 'Teaches children to sail']) {
    const { added } = (await post('/keystone2/propose', { content })).body;
    await post('/keystone2/approve', { id: added.id });
  }
  provider.reply('```json\n{"love": [{"text": "Boats"}], "center": {"statement": "I sail."}}\n```');
  await post('/ikigai/generate');
  bioId = (await post('/bio', {})).body.id;
  await patch(`/bio/${bioId}`, { draft: 'I sail.' });
  pieceId = (await post('/content/pieces', { writingType: 'blog' })).body.piece.id;
  await patch(`/content/pieces/${pieceId}`, { title: 'Boats', draft: 'Boats float.' });
  await post('/profile', { kestrelbAY_profile: { core_profile: { name: 'Ada' } } });
  await writeFileAtomic(LUMORA, JSON.stringify({ approved: KEYSTONES, pending: [PROPOSAL], denied: [] }));
});
beforeEach(provider.reset);
afterEach(() => vi.restoreAllMocks());

/** Has a model write, in every way that the application knows, and gives what the user is told. */
const WRITERS = Object.entries<() => Promise<string>>({
  'a bio': async () => (await post('/bio/generate', { id: bioId })).body.error,
  'a draft': async () => (await post('/content/draft', { pieceId })).body.error,
  'a better draft': async () => (await post('/content/refine', { pieceId })).body.error,
  'a fact-check': async () => (await post('/content/fact-check', { pieceId })).body.error,
  'what belongs around a text': async () => (await post('/content/finalize', { pieceId })).body.finalize.note,
  'searches for pages': async () => (await post('/content/research', { pieceId })).body.error,
  'words that people search for': async () =>
    (await post('/content/semrush/extract-seeds', { pieceId })).body.error,
  'questions for a press release': async () =>
    (await post('/content/qa/generate-questions', { brief: 'We open.' })).body.error,
  async 'one text of two'() {
    const donorDrafts = [{ content: LONG_TEXT }, { content: LONG_TEXT }];
    return (await post('/content/compose', { pieceId, donorDrafts })).body.error;
  },
  'a tone profile': async () =>
    (await post('/content/tone-profiles', { writingType: 'blog', samples: [LONG_TEXT] })).body.error,
  'an ikigai': async () => (await post('/ikigai/generate')).body.error,
  'a piece of art': async () => (await post('/glimmerwork/generate')).body.error,
  'new interests': async () => (await post('/interests/mine-from-profile')).body.note,
  'changes of the profile': async () => (await post('/profile/propose-updates')).body.error,
  'an answer of the guided profile': async () =>
    (await post('/profile/guided/suggest', { questionId: 'goals', prompt: 'What for?' })).body.error,
  'a portrait': async () =>
    (await post('/generate-summary', { provider: 'anthropic', includeKeystones: true })).body.error,
  'a summary of the profile': async () => (await post('/profile/guided/finalize')).body.error,
  'a question about the user': async () => (await post('/keystone-interview/question')).body.error,
  'a keystone': async () => (await post('/keystone-interview/propose', ANSWERED)).body.error,
  'a question about the past': async () => (await post('/timeline-interview/question')).body.error,
  async 'an event'() {
    const event = { ...ANSWERED, eventDate: '2020', eventPrecision: 'year' };
    return (await post('/timeline-interview/propose', event)).body.error;
  },
  'new projects': async () => (await post('/proposal-miner/scan')).body.error,
  'a sorting of keystones': async () =>
    (await post('/export/claude-code/preview', { redactionCategories: ['mental-health'] })).body.error,
  "Lumora's revision": async () => (await post('/lumora/keystones/revise')).body.reason,
  "Lumora's audit": async () => (await post('/lumora/keystones/audit-pairwise')).body.reason,
  "Lumora's review": async () => (await post('/lumora/keystones/review-pending')).body.reason,
  async 'a memo'() {
    const { error, truncated } = (
      await post('/memo/generate', { messages: [{ role: 'user', content: 'Hi' }] })
    ).body;
    return truncated ? 'It broke off' : error;
  },
});

async function readKept() {
  const { approved, pending } = JSON.parse(await readFile(LUMORA, 'utf8'));
  return {
    bio: (await get(`/bio/${bioId}`)).body.draft,
    draft: (await get(`/content/pieces/${pieceId}`)).body.piece.draft,
    ikigai: (await get('/ikigai')).body.doc.center.statement,
    portrait: (await get('/identity-summary')).body.summary,
    approved,
    pending,
  };
}

test.each(PROVIDER_FAILURES)(
  'when the provider %s, every writer says so and changes nothing',
  async (what, answer, reason) => {
    hurryModels(what);
    // An overloaded provider is asked five times where the user waits, and some writers ask for two texts.
    for (let call = 0; call < 10 * WRITERS.length; call++) answer(provider);
    const told = await Promise.all(WRITERS.map(async ([writer, write]) => [writer, await write()]));
    expect(told).toEqual(WRITERS.map(([writer]) => [writer, expect.stringMatching(reason)]));
    expect(await readKept()).toEqual(KEPT);
  },
);
