import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import { writeFiles } from '../routes/import-ingestion/test-import-profile.js';
import { startTestServer } from '../server/test-server.js';
import { sweepPictures } from '../utils/system/images/picture-sweep.js';
import { startFakeProvider } from './fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', openaiApiKey: 'o', preferredModel: 'claude-sonnet-4-6' },
});
const { dataRoot } = api.host;
const folder = await mkdtemp(join(tmpdir(), 'deleted-'));
afterAll(async () => {
  provider.stop();
  await rm(folder, { recursive: true });
});
const photo = await sharp({ create: { width: 900, height: 90, channels: 3, background: 'teal' } })
  .png()
  .toBuffer();

async function post(path: string, content: object) {
  const { status, body } = await api.post(path, content);
  expect(status, `${path} ${JSON.stringify(body)}`).toBeLessThan(300);
  return body;
}

/** All files that hold the word or are called by it. */
async function findTraces(word: string): Promise<string[]> {
  const entries = await readdir(dataRoot, { recursive: true, withFileTypes: true });
  const paths = entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));
  const contents = await Promise.all(paths.map((path) => readFile(path, 'latin1').catch(() => '')));
  return paths.filter((path, place) => path.includes(word) || contents[place]!.includes(word));
}

async function storePhoto(filePath: string, projectId?: string): Promise<string> {
  await post('/fs/write-binary', { filePath, projectId, base64: photo.toString('base64') });
  const address = `/api/fs/raw?${new URLSearchParams({ filePath, ...(projectId && { projectId }) })}`;
  await (await api.request(`${address}&thumbnail=1`)).arrayBuffer();
  return address;
}

async function importPost(word: string, id_str: string): Promise<string> {
  const tweet = {
    id_str,
    full_text: `We saw a ${word} by the harbour`,
    created_at: 'Sun Sep 29 09:44:00 +0000 2024',
  };
  await writeFiles(join(folder, 'data'), {
    'tweets.js': `window.YTD.tweets.part0 = ${JSON.stringify([{ tweet }])}`,
    [`tweets_media/${id_str}-${word}.jpg`]: 'photo',
    [`tweets_media/${id_str}-${word}.mp4`]: 'film',
  });
  await post('/imports/twitter/archive', { archiveDir: folder });
  const { body } = await api.get(`/memory-search?q=${word}`);
  return /"id":"([^"]+)"/.exec(JSON.stringify(body))![1]!;
}

/** Answers the id of the conversation. */
async function askLumora(question: object): Promise<string> {
  const headers = { 'content-type': 'application/json' };
  const body = JSON.stringify(question);
  const answer = await api.request('/lumora-global/stream', { method: 'POST', headers, body });
  return /"conversationId":"(\w+)"/.exec(await answer.text())![1]!;
}

function chatWithLumora(word: string): Promise<string> {
  provider.reply(`A ${word}.`);
  return askLumora({ message: `Which ${word}?`, currentView: 'home' });
}

/** As the canvas does it: it has the nodes saved, and writes down what was said. */
async function askOnCanvas(
  { projectId, graphId, turnId }: { projectId: string; graphId: string; turnId: string },
  message: string,
  answer: string,
): Promise<void> {
  const place = {
    currentProjectId: projectId,
    currentGraphId: graphId,
    threadId: `thread-${graphId}`,
    turnId,
  };
  const body = { messages: [{ role: 'user', content: message }], message, ...place };
  provider.reply(answer);
  const headers = { 'content-type': 'application/json' };
  const stream = { method: 'POST', headers, body: JSON.stringify(body) };
  await (await api.request('/claude-chat/stream', stream)).text();
  const nodes = [
    { id: 'q', type: 'claudeInput', data: { userMessage: message, turnIds: [turnId] } },
    { id: 'a', type: 'claudeResponse', data: { content: answer, turnId } },
  ];
  await post('/persist-graph', { graphId, graph: { nodes, edges: [] } });
  const extraTags = [`turn:${turnId}`];
  const lines = [
    { speaker: 'user', text: message, extraTags },
    { speaker: 'assistant', text: answer, extraTags },
  ];
  await post('/transcripts/append', { graphId, projectId, lines });
}

/** Each makes something of the word, and answers what the user does to have it gone. */
const THINGS: Record<string, (word: string) => Promise<() => Promise<unknown>>> = {
  async post(word) {
    const id = await importPost(word, '77');
    return () => post('/archived-memories/delete', { ids: [id], isForgetting: true });
  },
  async 'post whose photo a page shows for longer'(word) {
    const id = await importPost(word, '78');
    const content = `<img src="/api/imports/twitter/picture?name=78-${word}.jpg">`;
    const page = await post('/notebook/pages', {
      profileId: 'tester',
      domain: 'Sea',
      title: 'Otters',
      content,
    });
    return async () => {
      await post('/archived-memories/delete', { ids: [id], isForgetting: true });
      expect(await findTraces(`78-${word}.jpg`)).toHaveLength(2);
      await api.delete(`/notebook/pages/${page.id}?profileId=tester`);
    };
  },
  async 'project with its memories'(word) {
    const { id, primaryGraphId: graphId } = await post('/projects/create', {
      projectName: `Harbour ${word}`,
    });
    const node = { id: 'n1', type: 'gptInput', data: { userMessage: word } };
    await post('/persist-graph', { graphId, graph: { nodes: [node], edges: [] } });
    for (const filePath of ['plan.txt', 'plan.txt'])
      await post('/fs/write', { filePath, projectId: id, content: `${Math.random()} ${word}` });
    await storePhoto(`images/${word}.png`, id);
    for (const to of ['openai', 'anthropic', 'anthropic']) provider.reply(`A ${word}. `.repeat(20), { to });
    const place = { currentGraphId: graphId, currentProjectId: id };
    await post('/roundtable/run', { ...place, message: `Which ${word}?`, roundtableConfig: { gpt: true } });
    provider.reset();
    return async () => {
      await api.delete(`/projects/${id}`);
      expect(await findTraces(word)).not.toEqual([]);
      await post(`/projects/${id}/forget`, { graphId });
    };
  },
  async 'page with a photo'(word) {
    const content = `<p>${word}</p><img src="${await storePhoto(`images/notebook_${word}.png`)}">`;
    const page = { profileId: 'tester', domain: 'Sea', title: word, content };
    const { id } = await post('/notebook/pages', page);
    await api.put(`/notebook/pages/${id}`, { profileId: 'tester', content: '<p>Something else</p>' });
    return () => api.delete(`/notebook/pages/${id}?profileId=tester`);
  },
  async 'piece of writing'(word) {
    const draft = `# ${word}\n\n![](${await storePhoto(`images/writing-${word}.png`)})`;
    const { piece } = await post('/content/pieces', { writingType: 'blog', draft });
    return () => api.delete(`/content/pieces/${piece.id}`);
  },
  async 'message on a canvas'(word) {
    const { id: projectId, primaryGraphId: graphId } = await post('/projects/create', { projectName: 'Sea' });
    await askOnCanvas({ projectId, graphId, turnId: 'turn_q' }, `Which ${word}?`, `The grey ${word}.`);
    // What was said before goes along with a later question.
    const chatHistory = [{ role: 'user', content: `Which ${word}?` }];
    const place = { currentGraphId: graphId, currentProjectId: projectId };
    await post('/roundtable/run', { ...place, message: 'And then?', chatHistory, roundtableConfig: {} });
    return async () => {
      await post('/persist-graph', { graphId, graph: { nodes: [], edges: [] } });
      await post(`/past-conversations/${graphId}/turns/forget`, { turnIds: ['turn_q'] });
      const { ids } = (await api.get(`/archived-memories/ids?q=${word}`)).body;
      await post('/archived-memories/delete', { ids });
    };
  },
  async 'imported chat of a project'(word) {
    const tags = ['source:claude', 'conversation:boat', 'title:A boat'];
    const lines = ['user', 'assistant'].map((speaker) =>
      JSON.stringify({
        ...{ id: `boat-${speaker}`, type: 'imported_claude_memory', timestamp: '2026-10-02T08:00:00.000Z' },
        ...{ content: `The ${word}, ${speaker}`, tags: [...tags, `speaker:${speaker}`] },
      }),
    );
    await writeFiles(join(api.profileDir, 'memories/Claude/imported'), { 'boat.jsonl': lines.join('\n') });
    const file = { source: 'Claude', subfolder: 'imported', filename: 'boat.jsonl' };
    const { graphId } = await post('/convert-file', file);
    await api.get('/past-conversations');
    const { messages } = (await api.get('/past-conversations/boat')).body;
    return async () => {
      await post('/archived-memories/delete', { ids: messages.flatMap(({ ids }: { ids: string[] }) => ids) });
      const { graph } = (await api.get(`/graph/${graphId}`)).body;
      const shown = new Set(messages.flatMap(({ nodeIds }: { nodeIds: string[] }) => nodeIds));
      const nodes = graph.nodes.filter(({ id }: { id: string }) => !shown.has(id));
      await post('/persist-graph', { graphId, graph: { ...graph, nodes, edges: [] } });
    };
  },
  async 'chat with Lumora'(word) {
    const id = await chatWithLumora(word);
    return () => api.delete(`/lumora-global/conversations/${id}`);
  },
  async 'chat with Lumora whose memories go first'(word) {
    const id = await chatWithLumora(word);
    const findShard = async () => (await findTraces(word)).find((path) => path.endsWith('.jsonl'));
    await expect.poll(findShard).toBeDefined();
    const lines = (await readFile((await findShard())!, 'utf8')).split('\n').filter(Boolean);
    const ids = lines.map((line) => JSON.parse(line).id);
    return async () => {
      await post('/archived-memories/delete', { ids });
      await api.delete(`/lumora-global/conversations/${id}`);
    };
  },
  async file(word) {
    await storePhoto(`images/${word}.png`);
    return () => post('/fs/delete', { filePath: `images/${word}.png` });
  },
  async document(word) {
    await post('/ingest-document', { sourceName: 'tides.txt', content: word, contentNature: 'reference' });
    const { documents } = (await api.get('/list-ingested-documents')).body;
    return () => api.delete(`/ingested-documents/${documents[0].id}`);
  },
};

test.each(Object.entries(THINGS))('of a deleted %s, nothing stays on the disk', async (name, make) => {
  const word = `zqzq${Object.keys(THINGS).indexOf(name)}walrus`;
  const remove = await make(word);
  expect(await findTraces(word)).not.toEqual([]);
  await remove();
  const clock = createTestClock(Date.now());
  const findNextDay = async () => {
    await clock.advance(DAY_MS);
    // Pictures wait for a day, since their texts may come back.
    await sweepPictures(api.profileDir, { clock });
    return findTraces(word);
  };
  await expect.poll(findNextDay).toEqual([]);
});

test('with what was said in a project goes what models keep of it, and what is the user’s own only if they say so', async () => {
  const word = 'zqzqostrow';
  const { id, primaryGraphId: graphId } = await post('/projects/create', { projectName: 'Client' });
  let conversationId: string | undefined;
  const haveNoted = async (message: string, note: string, place: object) => {
    provider.reply([{ tool: 'write-self-note', arguments: { content: note } }]);
    provider.reply(`All will be fine. ${note}`);
    conversationId = await askLumora({ message, conversationId, ...place });
  };
  const canvas = { currentView: 'flows', currentProjectId: id, viewContext: { graphId } };
  await haveNoted(`The ${word} family had to move to Bremen in May 2026`, `I worry about ${word}`, canvas);
  await haveNoted('When is high tide?', 'I like the tides', { currentView: 'home' });
  await post('/todos', { text: `Call ${word}`, conversationId: graphId });
  await post('/ideas', { summary: `A home for ${word}`, sourceConversationId: graphId });
  await post('/scratchpad/write', { key: 'state', content: `${word} needs a flat`, projectId: id });
  const decision = { topic: 'Flat', choice: 'Bremen', rationale: `${word} works there` };
  const { pageId } = await post('/decisions/log', { ...decision, projectId: id });

  const event = { content: `Helped ${word}`, eventDate: '2026-05', eventPrecision: 'month', rationale: word };
  provider.reply(JSON.stringify([{ ...event, eventConfidence: 0.9 }]));
  await post('/timeline/scan', { mode: 'quick' });
  const readProposal = async () => (await api.get('/timeline/proposals')).body.proposals[0];
  await expect.poll(readProposal).toBeDefined();
  await post(`/timeline/proposals/${(await readProposal()).id}/accept`, {});
  provider.reply(JSON.stringify([{ content: `Stands by ${word}` }]));
  await post('/keystone-miner/scan', {});
  const readKeystone = async () => (await api.get('/keystone2/list')).body.pending[0];
  await expect.poll(readKeystone).toBeDefined();
  await post('/keystone2/approve', { id: (await readKeystone()).id });

  const { madeThere } = (await api.delete(`/projects/${id}`)).body;
  await post(`/projects/${id}/forget`, { graphId });
  const { messages, title } = (await api.get(`/lumora-global/conversations/${conversationId}`)).body
    .conversation;
  expect([title, messages.length]).toEqual(['When is high tide?', 2]);
  expect(await findTraces('I like the tides')).toContain(join(api.profileDir, 'self-notes.json'));
  const kept = (await findTraces(word)).map((path) => basename(path));
  expect(kept.filter((name) => !name.includes(word)).sort()).toEqual(
    ['2027.jsonl', 'ideas.json', 'keystone_index.json', `${pageId}.html`, 'todos.json'].sort(),
  );
  expect((await api.get('/decisions/list')).body.decisions).toMatchObject([{ pageId, project: null }]);
  expect(madeThere.map(({ text }: { text: string }) => text)).toEqual([
    `Stands by ${word}`,
    `Helped ${word}`,
    `Call ${word}`,
    `A home for ${word}`,
    expect.stringMatching(/^Decision: Flat /),
  ]);
  await post('/projects/made-there/delete', { things: madeThere });
  // A chat's file is called as the chat was at first.
  expect((await findTraces(word)).filter((path) => !path.includes(word))).toEqual([]);
});

test('what is deleted on a canvas while its answer comes is told to nobody until it is taken back', async () => {
  const { id: projectId, primaryGraphId: graphId } = await post('/projects/create', { projectName: 'Quay' });
  const turnIds = ['turn_late'];
  const change = (name: string) => post(`/past-conversations/${graphId}/turns/${name}`, { turnIds });
  await change('forget');
  const question = 'Where does the zqzqfulmar nest this spring?';
  await askOnCanvas({ projectId, graphId, turnId: turnIds[0]! }, question, 'On the ledge above the quay.');
  const isTold = async () => {
    const question = { role: 'user', content: 'Tell me again where the zqzqfulmar nests' };
    const headers = { 'content-type': 'application/json' };
    const body = JSON.stringify({ messages: [question], threadId: 'another', currentGraphId: 'elsewhere' });
    await (await api.request('/gpt-chat/stream', { method: 'POST', headers, body })).text();
    return JSON.stringify(provider.requests.at(-1)).includes('above the quay');
  };
  await expect.poll(async () => (await api.get('/archived-memories?q=zqzqfulmar')).body.total).toBe(1);
  expect(await isTold()).toBe(false);
  await change('remember');
  expect(await isTold()).toBe(true);
});
