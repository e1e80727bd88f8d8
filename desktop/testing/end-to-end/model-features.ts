import { join } from 'node:path';
import { vi } from 'vitest';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { hasEnded } from '#shared/jobs/jobs.js';
import { CHAT_PATHS, type CloudProvider, FAMILY_KEYS } from '#shared/models/catalog.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import type { TestServer } from '../../server/test-server.js';
import type { FakeProvider } from '../fake-provider.js';

type Api = TestServer & { profileDir: string };

/**
 * What asks a model, by its name. Each answers what the user is told where nothing comes of it. Where the user names a
 * provider, it is the one given.
 */
export type ModelFeatures = Record<string, (provider: CloudProvider) => Promise<string | undefined>>;

export const PROPOSAL = { id: 'p', content: 'I am patient.', proposedAt: '2026-01-01T00:00:00.000Z' };
export const KEYSTONES = ['patient', 'curious', 'frank'].map((trait) => ({
  id: trait,
  content: `I am ${trait}.`,
  category: 'values',
  approvedAt: '2026-01-01T00:00:00.000Z',
}));
const LONG_TEXT = 'Boats float. '.repeat(20);
const ANSWERED = { question: 'Where?', answer: 'At sea.' };

export const fileOfLumora = ({ profileDir }: Api) => join(profileDir, 'memories/Lumora/keystones.json');

/** Has a model write, in every way that the application knows. A key of Anthropic is there when it is prepared. */
export async function prepareWriters(api: Api, models: FakeProvider) {
  const { post, patch } = api;
  for (const content of ['Loves the open sea', 'Repairs old boats', 'Teaches children to sail']) {
    const { added } = (await post('/keystone2/propose', { content })).body;
    await post('/keystone2/approve', { id: added.id });
  }
  models.reply('```json\n{"love": [{"text": "Boats"}], "center": {"statement": "I sail."}}\n```');
  await post('/ikigai/generate');
  const bioId: string = (await post('/bio', {})).body.id;
  await patch(`/bio/${bioId}`, { draft: 'I sail.' });
  const pieceId: string = (await post('/content/pieces', { writingType: 'blog' })).body.piece.id;
  await patch(`/content/pieces/${pieceId}`, { title: 'Boats', draft: 'Boats float.' });
  await post('/profile', { kestrelbAY_profile: { core_profile: { name: 'Ada' } } });
  const lumoras = { approved: KEYSTONES, pending: [PROPOSAL], denied: [] };
  await writeFileAtomic(fileOfLumora(api), JSON.stringify(lumoras));

  const writers: ModelFeatures = {
    'a bio': async () => (await post('/bio/generate', { id: bioId })).body.error,
    'a draft': async () => (await post('/content/draft', { pieceId })).body.error,
    'a better draft': async () => (await post('/content/refine', { pieceId })).body.error,
    'a fact-check': async () => (await post('/content/fact-check', { pieceId })).body.error,
    'what belongs around a text': async () =>
      (await post('/content/finalize', { pieceId })).body.finalize.note,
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
    'an ikigai': async (provider) => (await post('/ikigai/generate', { provider })).body.error,
    'a piece of art': async (provider) => (await post('/glimmerwork/generate', { provider })).body.error,
    'new interests': async () => (await post('/interests/mine-from-profile')).body.note,
    'changes of the profile': async () => (await post('/profile/propose-updates')).body.error,
    'an answer of the guided profile': async () =>
      (await post('/profile/guided/suggest', { questionId: 'goals', prompt: 'What for?' })).body.error,
    'a portrait': async (provider) =>
      (await post('/generate-summary', { provider, includeKeystones: true })).body.error,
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
  };
  return { writers, bioId, pieceId };
}

/** Work that goes on by itself, and what the user finds of it afterwards. */
export async function prepareWork({ get, post, patch, profileDir }: Api): Promise<ModelFeatures> {
  const memory = new MemoryManager({
    baseMemoryPath: join(profileDir, 'memories'),
    skipMigrations: true,
  });
  const timestamp = '2025-03-04T10:00:00.000Z';
  for (let number = 0; number < 50; number++) {
    await memory.addMemory({ type: 'memory', content: `Note ${number} on boats`, timestamp });
  }
  const content = 'User: I want to build a boat, and moved to Cork in 2019.\n\nAssistant: Good.';
  await memory.addMemory({ type: 'conversation', content, timestamp });
  await memory.addMemory({
    type: 'memo',
    content: 'A key decision about the boat',
    tags: ['dream:archived', 'dream:reason:llm_scored'],
  });
  const categoryId = (await post('/projects/categories', { name: 'Boats' })).body.id;

  async function runJob(type: string) {
    const { id } = (await post('/jobs/start', { type })).body.job;
    return (await waitFor(get, `/jobs/${id}`, ({ job }) => hasEnded(job as never))).job;
  }

  return {
    'the Memory Digest': async () => (await runJob('consolidation-write')).error,
    'the Dream Cycle': async () => (await runJob('dream-cycle')).result?.llmProblem,
    'a second look at the archive': async () => (await post('/jobs/dream/review-archived', {})).body.error,
    'a search for ideas': async () => (await post('/idea-miner/scan', {})).body.error,
    async 'a search for keystones'() {
      await post('/keystone-miner/scan', {});
      return (await waitFor(get, '/keystone-miner/status', ({ scanning }) => !scanning)).progress;
    },
    async 'a search for events'() {
      await post('/timeline/scan', { mode: 'full' });
      return (await waitFor(get, '/timeline/scan/status', ({ running }) => !running)).error;
    },
    'the insight of the day': async () => (await post('/daily-insight/generate')).body.error,
    async 'the notes of a category'() {
      await patch(`/projects/categories/${categoryId}`, { contextBlocks: [{ content: 'We build.' }] });
      const described = await vi.waitUntil(async () => {
        const [category] = (await get('/projects/categories')).body;
        return category.contextSummaryStatus !== 'generating' && category;
      });
      return described.contextSummaryError;
    },
    async 'a task of the user'() {
      const task = { name: 'Greeting', schedule: '0 6 * * *', code: "return kestrelbay.llm('Greet me')" };
      const { id } = (await post('/scheduled-tasks', task)).body.task;
      return (await post(`/scheduled-tasks/${id}/run`)).body.run.error;
    },
    async 'a new document'() {
      const document = { content: 'Boats float.', sourceName: 'boats.txt', contentNature: 'factual' };
      return (await post('/ingest-document', document)).body.aiProblem;
    },
  };
}

const messages = [{ role: 'user', content: 'Hi' }];
const question = { message: 'Hi', messages, chatHistory: messages };

/** Conversations, and what the user or a program reads in place of an answer, or below one that lacks its end. */
export function listConversations({ get, post, request }: Api): ModelFeatures {
  async function converse(path: string, more = {}): Promise<string> {
    const response = await request(path, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ ...question, ...more }),
    });
    const told = await response.text();
    // Below such an answer, the interface says that its end is missing.
    return told.includes('"truncated":true') ? 'It broke off' : told;
  }

  return {
    'on the canvas': (provider) => converse(`${CHAT_PATHS[provider]}/stream`),
    'in the Classic view': () => converse('/chat/stream'),
    'with Lumora': () => converse('/lumora-global/stream', { currentView: 'home' }),
    'of the nodes that run one after the other': () => converse('/chat'),
    'of a roundtable': (provider) =>
      converse('/roundtable/run', { roundtableConfig: { [FAMILY_KEYS[provider]]: true } }),
    'of a roundtable that the user watches': (provider) =>
      converse('/roundtable/stream', { roundtableConfig: { [FAMILY_KEYS[provider]]: true } }),
    async 'of an agent with several models'(provider) {
      const targetModels = [FAMILY_KEYS[provider]];
      const { queryId } = (await post('/async-query/post', { ...question, targetModels })).body;
      const path = `/async-query/result/${queryId}`;
      const { results } = await waitFor(get, path, ({ status }) => status === 'complete');
      return results.map(({ error }: { error: string }) => error).join();
    },
  };
}

/** Asks until the work is over. */
const waitFor = (get: Api['get'], path: string, isOver: (state: JsonRecord) => boolean) =>
  vi.waitUntil(
    async () => {
      const { body } = await get(path);
      return isOver(body) && body;
    },
    { interval: 100 },
  );
