import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { MemorySearchAnswer } from '#shared/memory/memory-search.js';
import { startTestServer } from '../server/test-server.js';
import { startFakeProvider } from './fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const api = await startTestServer({ settings: { anthropicApiKey: 'a' } });

async function post(path: string, content: object) {
  const { status, body } = await api.post(path, content);
  expect(status, `${path} ${JSON.stringify(body)}`).toBeLessThan(300);
  return body;
}

const { id: projectId, primaryGraphId: graphId } = await post('/projects/create', { projectName: 'Sea' });
const nodes: object[] = [];

async function place(type: string, data: object): Promise<void> {
  nodes.push({ id: `n${nodes.length}`, type, position: { x: 0, y: 0 }, data });
  await post('/persist-graph', { graphId, graph: { nodes, edges: [] } });
}

async function search(word: string): Promise<MemorySearchAnswer['results']> {
  const parameters = new URLSearchParams({ q: word, everything: 'true', meta: '1', profileId: 'tester' });
  return (await api.get(`/memory-search?${parameters}`)).body.results;
}

/** Each keeps a text that holds the word, as the user or the application does. */
const THINGS: Record<string, (text: string) => Promise<unknown>> = {
  conversation(text) {
    provider.reply('It turns at noon.');
    const messages = [{ role: 'user', content: `What do you know of it? ${text}` }];
    return post('/claude-chat', { messages, currentProjectId: projectId, currentGraphId: graphId });
  },
  lumora_global_conversation(text) {
    provider.reply('I have heard of it before.');
    const body = JSON.stringify({ message: text, currentView: 'home' });
    const headers = { 'content-type': 'application/json' };
    return api
      .request('/lumora-global/stream', { method: 'POST', headers, body })
      .then((answer) => answer.text());
  },
  memo: (text) =>
    post('/transcripts/append', {
      ...{ projectId, graphId },
      lines: [{ entryType: 'memo', speaker: 'assistant', text }],
    }),
  async keystone(text) {
    const { added } = await post('/keystone2/propose', { content: text, category: 'rule' });
    await post('/keystone2/approve', { id: added.id });
  },
  timeline_event: (text) =>
    post('/timeline/events', { content: text, eventDate: '2024', eventPrecision: 'year' }),
  notebook_page: (text) =>
    post('/notebook/pages', { profileId: 'tester', domain: 'Sea', title: 'Tides', content: text }),
  ingested_document: (text) =>
    post('/ingest-document', { sourceName: 'tides.txt', content: text, contentNature: 'reference' }),
  canvas_note: (text) => place('textContextBlock', { content: text }),
  canvas_decision: (text) =>
    place('decisionPoint', {
      question: 'Which one?',
      options: [text],
      selectedOption: text,
      status: 'resolved',
    }),
  canvas_chat: (text) =>
    place('claudeInput', { userMessage: 'When?', interactionState: 'sent', chatName: text }),
  async attached_file(text) {
    const filePath = 'context/tides.txt';
    await post('/fs/write', { filePath, projectId, content: `${'It rains. '.repeat(900)}\n\n${text}` });
    await place('fileContextBlock', { filePath, fileName: 'tides.txt', projectId });
  },
  todo: (text) => post('/todos', { text: 'Call the harbour', notes: text }),
  idea: (text) => post('/ideas', { summary: text }),
  writing_piece: (text) =>
    post('/content/pieces', {
      writingType: 'blog',
      draft: `# Tides\n\n${'It rains. '.repeat(900)}\n\n${text}`,
    }),
  async news_story(text) {
    const folder = join(api.profileDir, 'news');
    const story = { id: 'story-1', title: 'Tides', whyItMatters: text, sources: [] };
    await mkdir(folder, { recursive: true });
    await writeFile(
      join(folder, '2026-05-04.json'),
      JSON.stringify({ date: '2026-05-04', ranAt: '2026-05-04T08:00:00.000Z', stories: [story] }),
    );
  },
};

test.each(Object.entries(THINGS))('one search finds a word in a %s', async (type, keep) => {
  // Letters alone would be forms of one word.
  const word = `quokka${Object.keys(THINGS).indexOf(type)}`;
  expect(await search(word)).toEqual([]);
  await keep(`The ${word} swims out with the tide and comes back in the evening.`);
  await expect.poll(async () => (await search(word)).map((found) => found.type)).toContain(type);
  expect((await search(word)).every(({ content }) => content.includes(word))).toBe(true);
});

test('a document is found by what it says now', async () => {
  const write = (content: string) => post('/fs/write', { filePath: 'context/log.txt', projectId, content });
  await write('An albatross came by.');
  await place('fileContextBlock', { filePath: 'context/log.txt', fileName: 'log.txt', projectId });
  expect(await search('albatross')).toHaveLength(1);
  await write('A cormorant came by.');
  expect(await search('cormorant')).toHaveLength(1);
  expect(await search('albatross')).toEqual([]);
});

test('what was said in a project is found by the name that it has now', async () => {
  expect((await api.patch(`/projects/${projectId}`, { name: 'Zanzibar' })).status).toBe(200);
  expect((await search('Zanzibar')).map(({ type }) => type)).toEqual(['conversation']);
});
