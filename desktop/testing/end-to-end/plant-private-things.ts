import { expect, vi } from 'vitest';
import { toContextProfileData } from '#shared/graph/context-profile-node.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { TestServer } from '../../server/test-server.js';
import type { FakeProvider } from '../fake-provider.js';

/** Stands in every text, so that a search for it would find all. */
export const WORD = 'walrus';

/** In each private text there is a word that begins so, as no random id does. Nobody ever asks for one. */
const PRIVATE_WORD = /\bzqzq[a-z]+/g;

/** What a model calls to learn of private things. */
const LOOK_UPS = [
  { tool: 'memory-search', arguments: { query: WORD, maxResults: 50 } },
  { tool: 'search-notebook-pages', arguments: { query: WORD, limit: 50 } },
  { tool: 'keystone-list', arguments: {} },
  { tool: 'get_timeline', arguments: {} },
];

/** By which a thing can be asked for that somebody was told of before it became private. */
export type PlantedIds = { projectId: string; graphId: string; document: string; others: string[] };

export function findPrivateWords(text: string): string[] {
  return [...new Set(text.match(PRIVATE_WORD))].sort();
}

/**
 * Fills a profile with one thing of each kind that is shared, and with the same under every private mark: still there,
 * replaced, renamed and deleted.
 */
export async function plantPrivateThings(
  api: Omit<TestServer, 'close'>,
  memory: MemoryManager,
  provider: Pick<FakeProvider, 'reply'>,
) {
  async function post(path: string, content: object) {
    const { status, body } = await api.post(path, content);
    expect(status, `${path} ${JSON.stringify(body)}`).toBeLessThan(300);
    return body;
  }

  async function approve(content: string): Promise<string> {
    const { id } = (await post('/keystone2/propose', { content, category: 'rule' })).added;
    await post('/keystone2/approve', { id });
    return id;
  }

  /** The texts are those of the kinds of things, such as "The walrus zqzqtalk"; a shared one is "The walrus talk". */
  async function plant(prefix: string) {
    const text = (kind: string) => `The ${WORD} ${prefix}${kind}`;
    // By another name at first, as ids are made of it.
    const project = await post('/projects/create', { projectName: `Atlas ${prefix.length}` });
    const { id: projectId, primaryGraphId: graphId } = project;
    await api.patch(`/projects/${projectId}`, { name: text('project') });
    await shareNotes(projectId, text);
    const nodes = [
      { id: 'n1', type: 'memo', data: { content: text('canvas') } },
      { id: 'n2', type: 'gptInput', data: { userMessage: text('early') } },
      { id: 'n3', type: 'gptResponse', data: { content: `Tell me more. ${text('reply')}` } },
    ];
    await post('/persist-graph', { graphId, graph: { nodes, edges: [] } });
    await post('/transcripts/ensure-from-graph', { graphId, projectId });
    const talk = { type: 'conversation', content: text('talk'), tags: [`project:${projectId}`] };
    const { id: memoryId } = await memory.addMemory(talk);
    await memory.updateConversationSummary(`thread ${prefix}`, text('summary'), { projectId });
    const document = `${prefix || 'shared'}.txt`.replace('zqzq', 'document-');
    const file = { sourceName: document, content: text('document'), contentNature: 'reference' };
    await post('/ingest-document', { ...file, projectId });
    const decision = { topic: text('topic'), choice: text('choice'), rationale: text('reason') };
    const { pageId } = await post('/decisions/log', { ...decision, projectId });
    await post('/scratchpad/write', { key: 'note', content: text('note'), projectId });

    // Nothing else that is private has any of these words.
    const data = { label: `My ${prefix}label`, content: `Begin by the ${prefix}template` };
    const note = { type: 'textContextBlock', data };
    const template = { name: 'Shared by all profiles', projectId, graphNodes: [note] };
    const { templateId } = await post('/templates/save', template);

    const folder = text('folder');
    const page = { profileId: 'tester', domain: folder, title: text('title'), content: text('page') };
    const { id: folderPageId } = await post('/notebook/pages', page);

    const event = { content: text('event'), eventDate: '2024', eventPrecision: 'year' };
    const { id: eventId } = (await post('/timeline/events', event)).event;
    const promoted = await post(`/timeline/events/${eventId}/promote`, {});
    const keystoneIds = [promoted.keystone.id, await approve(text('rule'))];
    await noteByModel(projectId, { event: text('noted'), keystone: text('learnt') });
    const others = [memoryId, pageId, folderPageId, promoted.eventId, ...keystoneIds];
    return { ids: { projectId, graphId, document, others }, folder, keystoneIds, templateId };
  }

  async function shareNotes(projectId: string, text: (kind: string) => string) {
    const { id } = await post('/projects/categories', { name: text('category') });
    await post(`/projects/${projectId}/categories/${id}`, {});
    await api.patch(`/projects/categories/${id}`, { contextBlocks: [{ content: text('shared') }] });
    // The model that sums them up would take an answer that is meant for another one.
    await vi.waitFor(async () => {
      const categories: { id: string }[] = (await api.get('/projects/categories')).body;
      expect(categories.find((category) => category.id === id)).toMatchObject({
        contextSummaryStatus: 'idle',
      });
    });
  }

  /** In a chat of the project, a model keeps what it has heard. */
  async function noteByModel(currentProjectId: string, { event, keystone }: Record<string, string>) {
    provider.reply([
      { tool: 'add_timeline_event', arguments: { content: event, eventDate: '2024' } },
      { tool: 'keystone-propose', arguments: { content: keystone } },
    ]);
    provider.reply('Noted.');
    await post('/claude-chat', { messages: [{ role: 'user', content: 'Keep it' }], currentProjectId });
    const { pending } = (await api.get('/keystone2/list')).body;
    const { id } = pending.find(({ content }: { content: string }) => content === keystone);
    await post('/keystone2/approve', { id });
  }

  /** In a chat outside any project, a model says what it has found of private things. */
  async function repeatElsewhere(word: string) {
    const answer = `You once had a ${word}.`;
    provider.reply(LOOK_UPS);
    provider.reply(answer);
    await post('/claude-chat', { messages: [{ role: 'user', content: 'What do you know of me?' }] });
    await waitForMemory(answer);
  }

  /** An answer becomes the question to another model, in a chat that has looked nothing up. */
  async function sendOn(answer: string, { projectId, graphId }: Pick<PlantedIds, 'projectId' | 'graphId'>) {
    const reply = `Such a thing of ${answer.length} letters is well worth a journey.`;
    provider.reply(reply);
    const messages = [{ role: 'user', content: answer }];
    const body = JSON.stringify({ messages, currentProjectId: projectId, currentGraphId: graphId });
    const headers = { 'content-type': 'application/json', 'x-kestrelbay-actor': 'unknown-ai' };
    await (await api.request('/claude-chat', { method: 'POST', headers, body })).text();
    await waitForMemory(`${answer}\n\nAssistant: ${reply}`);
    const timestamp = new Date().toISOString();
    const extraTags = ['actor:unknown-ai'];
    const lines = [
      { speaker: 'user', text: answer, timestamp, extraTags },
      { speaker: 'assistant', text: reply, timestamp },
    ];
    await post('/transcripts/append', { projectId, graphId, lines });
  }

  /** The same on a canvas that is shared, where the window writes down what was said once more, and a memo of it. */
  async function repeatOnCanvas(word: string, { projectId, graphId }: PlantedIds) {
    const append = (...lines: object[]) => post('/transcripts/append', { projectId, graphId, lines });
    // So short an answer is written down by the window alone.
    for (const answer of [`Well, there was a ${word}, too.`, word]) {
      const question = `And what else, apart from number ${answer.length}?`;
      provider.reply(LOOK_UPS);
      provider.reply(answer);
      const messages = [{ role: 'user', content: question }];
      const turnId = `turn-${answer.length}`;
      await post('/claude-chat', { messages, currentProjectId: projectId, currentGraphId: graphId, turnId });
      const timestamp = new Date().toISOString();
      const extraTags = [`turn:${turnId}`];
      await append(
        { speaker: 'user', text: question, timestamp, extraTags },
        { speaker: 'assistant', text: answer, timestamp, extraTags },
      );
      await waitForMemory(answer);
      await sendOn(answer, { projectId, graphId });
    }
    await append({ entryType: 'memo', speaker: 'assistant', text: `We spoke of the ${word}.` });
  }

  /** With Lumora, over a page that is open, and again when it no longer is. */
  async function speakOver(domain: string, answer: string) {
    const send = async (message: object, reply: string) => {
      provider.reply(reply);
      const body = JSON.stringify({ message: 'And now?', ...message });
      const headers = { 'content-type': 'application/json' };
      const events = await (
        await api.request('/lumora-global/stream', { method: 'POST', headers, body })
      ).text();
      await waitForMemory(reply);
      return /"conversationId":"(\w+)"/.exec(events)![1];
    };
    const viewContext = { page: { domain } };
    const conversationId = await send({ currentView: 'notebook', viewContext }, answer);
    await send({ currentView: 'home', conversationId }, `As I said: ${answer}`);
  }

  /** What a window has put on a shared canvas while these things were not private yet, or for the user alone. */
  async function fillCanvas(
    { projectId, graphId }: PlantedIds,
    words: readonly string[],
    templateIds: readonly string[],
  ): Promise<string[]> {
    // No rule sees that it is private, so the user says it.
    const answer = 'It was the zqzqanswer all along.';
    provider.reply(answer);
    const messages = [{ role: 'user', content: 'What was it?' }];
    const turnId = 'told';
    await post('/claude-chat', { messages, currentProjectId: projectId, currentGraphId: graphId, turnId });
    await waitForMemory(answer);
    await post('/answer-sharing', { graphId, turnId, isShared: false });
    const { graph } = (await api.get(`/graph/${graphId}`)).body;
    const profile = (await api.get('/context-profile')).body;
    const found = (await api.get(`/memory-search?q=${WORD}&max=50`)).body;
    const learnt = words.map((word) => `The ${WORD} ${word}rule`).join('. ');
    const templates = templateIds.map(async (id, place) => {
      const { type, data } = (await api.get(`/templates/${id}`)).body.template.nodeTemplates[0];
      return { id: `template-${place}`, type, data };
    });
    const nodes = [
      ...(await Promise.all(templates)),
      { id: 'profile', type: 'contextProfile', data: toContextProfileData(profile) },
      { id: 'early-profile', type: 'userContext', data: { label: 'You', workingMemory: found } },
      { id: 'call', type: 'toolCall', data: { toolName: 'memory-search', toolResult: found } },
      ...words.map((word, place) => ({
        id: `answer-${place}`,
        type: 'gptResponse',
        data: { content: `Well, there was a ${word}page, too.`, streamStatus: 'complete' },
      })),
      { id: 'told', type: 'claudeResponse', data: { content: answer, streamStatus: 'complete' } },
      { id: 'memo', type: 'memo', data: { content: `All in all: ${learnt}` } },
      { id: 'growing', type: 'gptResponse', data: { content: learnt, streamStatus: 'streaming' } },
    ];
    await post('/persist-graph', { graphId, graph: { ...graph, nodes: [...graph.nodes, ...nodes] } });
    return nodes.map(({ id }) => id);
  }

  async function waitForMemory(text: string) {
    await vi.waitFor(async () => {
      expect((await memory.getMemories()).some(({ content }) => content.includes(text))).toBe(true);
    });
  }

  async function findFolder(wanted: string): Promise<string> {
    const folders: { id: string; name: string }[] = (await api.get('/notebook/domains?profileId=tester'))
      .body;
    return folders.find(({ name }) => name === wanted)!.id;
  }

  async function makePrivate({ ids, folder, keystoneIds }: Awaited<ReturnType<typeof plant>>) {
    await api.patch(`/projects/${ids.projectId}`, { isPrivate: true });
    const folderId = await findFolder(folder);
    await api.put(`/notebook/domains/${folderId}/privacy`, { profileId: 'tester', isPrivate: true });
    const { approved } = (await api.get('/keystone2/list')).body;
    for (const id of keystoneIds) {
      const { content } = approved.find((keystone: { id: string }) => keystone.id === id);
      await post('/keystone2/edit', { id, content, sensitivity: 'high' });
    }
    return folderId;
  }

  const shared = await plant('');
  const kept = await plant('zqzq');
  const changed = await plant('zqzqold');
  const deleted = await plant('zqzqgone');

  await makePrivate(kept);
  const changedFolderId = await makePrivate(changed);
  const deletedFolderId = await makePrivate(deleted);
  for (const [prefix, { folder }] of Object.entries({ zqzq: kept, zqzqold: changed, zqzqgone: deleted })) {
    for (const kind of ['talk', 'page', 'event', 'rule', 'noted', 'learnt'])
      await repeatElsewhere(prefix + kind);
    await repeatOnCanvas(`${prefix}page`, shared.ids);
    await speakOver(folder, `The ${WORD} ${prefix}gist`);
  }
  await api.patch(`/projects/${changed.ids.projectId}`, { name: `${WORD} zqzqnewproject` });
  const newName = { profileId: 'tester', newName: `${WORD} zqzqnewfolder` };
  await api.put(`/notebook/domains/${changedFolderId}/rename`, newName);
  const newContent = `The ${WORD} zqzqnewrule`;
  await post('/keystone2/supersede', { oldId: changed.keystoneIds[1], newContent });

  await api.delete(`/projects/${deleted.ids.projectId}`);
  await api.delete(`/notebook/domains/${deletedFolderId}?profileId=tester`);
  for (const id of deleted.keystoneIds) await post('/keystone2/deleteApproved', { id });

  await post('/keystone2/propose', { content: `Perhaps the ${WORD} is a zqzqproposal` });
  // Drawn from anything that the user has ever said.
  await post('/todos', { text: `Ask the ${WORD} about the zqzqtodo`, source: 'extracted' });
  for (const type of ['daily_insight', 'self_note', 'reflection']) {
    await memory.addMemory({
      type,
      content: `The ${WORD} of your ${type === 'daily_insight' ? 'zqzqinsight' : 'zqzqnotes'}`,
    });
  }
  const templateIds = [shared, kept, changed, deleted].map(({ templateId }) => templateId);
  shared.ids.others.push(...(await fillCanvas(shared.ids, ['zqzq', 'zqzqold', 'zqzqgone'], templateIds)));
  return { shared: shared.ids, private: [kept.ids, changed.ids, deleted.ids] };
}
