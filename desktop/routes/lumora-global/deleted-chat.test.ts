import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { STARTER_HEADER } from '#shared/models/usage.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';

const provider = await startFakeProvider();
// Done before the server starts, so that whatever reads the environment at its start already finds
// these values.
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
beforeEach(() => provider.reset());
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' },
});
const { get, post } = api;

test('what came of a deleted chat stays, without the words that were said there', async () => {
  const { id } = (await post('/lumora-global/conversations', {})).body.conversation;
  const said = 'I fear the dentist, tell nobody';
  await post('/todos', { text: 'Call the dentist', conversationId: id, extractorMessage: said });
  // The counterpart: it belongs to another conversation, so its words have to survive the
  // deletion.
  await post('/todos', { text: 'Buy rope', conversationId: 'other', extractorMessage: 'Rope!' });
  await post('/ideas', { summary: 'A kind dentist', sourceConversationId: id, originalContext: said });
  expect((await api.delete(`/lumora-global/conversations/${id}`)).status).toBe(200);
  const { todos } = (await get('/todos')).body;
  expect(todos).toHaveLength(2);
  expect(todos).toContainEqual(expect.objectContaining({ text: 'Call the dentist', extractorMessage: null }));
  expect(todos).toContainEqual(expect.objectContaining({ text: 'Buy rope', extractorMessage: 'Rope!' }));
  expect((await get('/ideas')).body.ideas).toMatchObject([
    { summary: 'A kind dentist', originalContext: null },
  ]);
});

/** Each begins a conversation, and answers how it is asked something there and how it is deleted. */
const CHATS = {
  async lumora() {
    const { id: conversationId } = (await post('/lumora-global/conversations', {})).body.conversation;
    return {
      ask: (message: string) => stream('/lumora-global/stream', { conversationId, message }),
      remove: () => api.delete(`/lumora-global/conversations/${conversationId}`),
    };
  },
  async canvas() {
    const { remove, ...place } = await beginProject();
    const say = (content: string) => ({ ...place, turnId: 't', messages: [{ role: 'user', content }] });
    return { ask: (message: string) => stream('/chat/stream', say(message)), remove };
  },
};

async function beginProject() {
  const { id, primaryGraphId: graphId } = (await post('/projects/create', { projectName: 'Teeth' })).body;
  return {
    currentGraphId: graphId as string,
    currentProjectId: id as string,
    // Takes two requests, and looks at the status of neither: a failure shows only in what a test
    // checks afterwards.
    async remove() {
      await api.delete(`/projects/${id}`);
      await post(`/projects/${id}/forget`, { graphId });
    },
  };
}

/**
 * Resolves when the whole response has been read, so awaiting it means waiting for the stream to
 * end.
 */
async function stream(path: string, body: object): Promise<string> {
  const headers = { 'content-type': 'application/json' };
  return (await api.request(path, { method: 'POST', headers, body: JSON.stringify(body) })).text();
}

test.each(Object.entries(CHATS))(
  'an answer ends when its chat is deleted, and notes nothing of it any more: %s',
  async (_name, begin) => {
    const { ask, remove } = await begin();
    // Both tools would leave a trace if they ran. The reply is held until answer() is called,
    // which happens after the deletion.
    const answer = provider.hold([
      { tool: 'write-self-note', arguments: { content: 'They fear the dentist.' } },
      { tool: 'add_todo', arguments: { text: 'Call another dentist' } },
    ]);
    const asked = ask('I fear the dentist, tell nobody');
    // Without this the deletion could come before the model was asked, and the test would not show
    // that a running answer ends.
    await expect.poll(() => provider.requests.length).toBe(1);
    await remove();
    answer();
    await asked;
    // A turn that went on would send the results of its tools in a second request.
    expect(provider.requests).toHaveLength(1);
    expect(JSON.stringify((await get('/todos')).body)).not.toContain('another');
    // The file may not exist when nothing was noted, which counts as empty.
    const notes = await readFile(join(api.profileDir, 'self-notes.json'), 'utf8').catch(() => '');
    expect(notes).not.toContain('dentist');
  },
);

test('a question that waits for its turn begins no new chat when the user deletes theirs', async () => {
  const { ask, remove } = await CHATS.lumora();
  // Nobody releases this reply, so the first question depends on the deletion to end.
  provider.hold('Never.');
  const first = ask('I fear the dentist');
  await expect.poll(() => provider.requests.length).toBe(1);
  const second = ask('And needles');
  // The second question does not reach the provider while it waits, so there is no request to poll
  // for. The pause gives it time to arrive.
  await delay(50);
  await remove();
  await first;
  expect(await second).toContain('This conversation was deleted');
  // Holds only as long as the tests above delete the conversations they begin. The next test
  // leaves its own behind, so it has to come later.
  expect((await get('/lumora-global/conversations')).body.conversations).toEqual([]);
});

test.each(['delete', 'archive'])(
  'an answer that is still being written stays when what was said before it goes: %s',
  async (way) => {
    provider.reply('Twice a day.');
    const begun = await stream('/lumora-global/stream', { message: 'How often is high tide?' });
    // The question named no conversation, so the id of the one begun for it is read from the
    // streamed events.
    const conversationId = /"conversationId":"(\w+)"/.exec(begun)![1]!;
    // Gives undefined until the first exchange can be found, which is what the poll below waits
    // for.
    const findMemory = async () =>
      /"id":"([^"]+)"/.exec(JSON.stringify((await get('/memory-search?q=tide')).body))?.[1];
    await expect.poll(findMemory).toBeDefined();
    const answer = provider.hold('Yes, with a boat.');
    const asked = stream('/lumora-global/stream', { conversationId, message: 'Can I get to the island?' });
    // The first question made one request, so the second is the held one: its turn is now under
    // way.
    await expect.poll(() => provider.requests.length).toBe(2);
    await post(`/archived-memories/${way}`, { ids: [await findMemory()] });
    answer();
    await asked;
    const { conversation } = (await get(`/lumora-global/conversations/${conversationId}`)).body;
    const contents = conversation.messages.map(({ content }: { content: string }) => content);
    // The first question and its answer have gone with their memory, while the exchange that was
    // being written is kept whole.
    expect(contents).toEqual(['Can I get to the island?', 'Yes, with a boat.']);
  },
);

test('what a model writes for a node ends with its canvas, and nothing of it stays', async () => {
  const { remove, ...place } = await beginProject();
  // 200 sentences of 23 characters make 4,600, sent with pauses, so that the writing is still
  // going on when the project is removed.
  provider.reply('They fear the dentist. '.repeat(200), { pauseMs: 20 });
  const name = `memo/${place.currentGraphId}/node-1`;
  const messages = [{ role: 'user', content: 'I fear the dentist' }];
  const writing = api.request('/memo/generate', {
    method: 'POST',
    headers: { 'content-type': 'application/json', prefer: 'respond-async', [STARTER_HEADER]: 'user' },
    body: JSON.stringify({ ...place, messages, place: name.slice('memo/'.length) }),
  });
  const folder = join(api.profileDir, 'profile', 'unfinished', 'errands');
  // Reads all notes as one text. A folder that does not exist yet reads as empty.
  const readNotes = async () => {
    const names = await readdir(folder).catch(() => []);
    return (await Promise.all(names.map((name) => readFile(join(folder, name), 'utf8')))).join();
  };
  // Something has to be on disk first, or its absence later would prove nothing.
  await expect.poll(readNotes).toContain('dentist');
  await remove();
  await writing;
  await expect.poll(readNotes).not.toContain('dentist');
  await expect.poll(() => provider.requests[0]?.cancelled).toBe(true);
});

test('a window that still shows a deleted canvas writes down nothing of it, unlike that of a new project', async () => {
  const say = ({ currentGraphId: graphId, currentProjectId: projectId }: { [name: string]: unknown }) =>
    post('/transcripts/append', { graphId, projectId, lines: [{ speaker: 'user', text: 'I fear needles' }] });
  const deleted = await beginProject();
  await deleted.remove();
  expect(await say(deleted)).toEqual({ status: 410, body: { error: 'This conversation was deleted' } });
  const another = await beginProject();
  // Both canvases have the same graph id, so only the project id can tell the deleted one from the
  // new one.
  expect(another.currentGraphId).toBe(deleted.currentGraphId);
  expect(await say(another)).toMatchObject({ status: 200 });
});
