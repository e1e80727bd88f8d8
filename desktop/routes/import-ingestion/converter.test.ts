/*
 * Tests how stored chats become canvas projects, through the HTTP interface of a running test
 * server. Most tests write a message file into the profile, convert it, and compare the nodes and
 * edges of the graph that the server then hands out. Others look at the list of conversations, the
 * search, the media library or the project index on disk. The server and its profile are shared by
 * the whole file, so what one test writes is still there for the next.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import type { CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import type { ConversionResult, LaterMessages } from '#shared/imports/converter.js';
import { LEFT_TAG } from '#shared/imports/left-version.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { DELETED_TAG } from '#store/records/memory-entry.js';
import { startTestServer } from '../../server/test-server.js';

/**
 * Started once for the file. Tests that compare a whole list therefore use a source of their own,
 * such as Titles or Tools, and the others pick out their file by name.
 */
const api = await startTestServer();
const memoryPath = join(api.profileDir, 'memories');
const indexPath = join(api.profileDir, 'projects_index.json');

type Message = { id?: string; tags?: string[]; content?: string; [key: string]: unknown };

/**
 * A string is written as it stands, which lets a test store torn or oddly spaced lines; a list
 * becomes one JSON object per line. A file of the same name is replaced, which is how tests play a
 * later import.
 */
async function write(path: string, content: string | Message[]): Promise<void> {
  await mkdir(dirname(join(api.profileDir, path)), { recursive: true });
  const lines =
    typeof content === 'string' ? content : content.map((line) => JSON.stringify(line)).join('\n');
  await writeFile(join(api.profileDir, path), lines);
}

/** A message as the importers store it. */
const say = (speaker: string, content: string, tags: string[] = [], rest: object = {}): Message => ({
  type: 'imported',
  timestamp: '2026-10-02T08:00:00.000Z',
  content,
  tags: [`speaker:${speaker}`, ...tags],
  ...rest,
});

async function convert(
  source: string,
  filename: string,
  content: string | Message[],
): Promise<ConversionResult & { graph: SavedGraph }> {
  // Writes the file, converts it and fetches the graph by the id in the reply, so a test sees what
  // was saved and not just what the conversion returned. The check on the status comes before the
  // graph is asked for, and shows the body if the conversion has failed.
  await write(`memories/${source}/imported/${filename}`, content);
  const { status, body } = await api.post('/convert-file', { source, subfolder: 'imported', filename });
  expect({ status, body }).toMatchObject({ status: 200, body: { success: true } });
  // Where the canvas would get it.
  return { ...body, graph: (await api.get(`/graph/${body.graphId}`)).body.graph };
}

/**
 * Gives undefined for a source that the server does not list.
 */
const listConversations = async (source: string) => {
  const { providers } = (await api.get('/converter/sources')).body;
  return providers.find(({ name }: { name: string }) => name === source);
};

test('an imported conversation becomes a project that shows it with its pictures', async () => {
  // Of the two pictures that the question refers to, just file_01 is stored. Its reference carries
  // a scheme in front and no ending, and still has to lead to file_01.png.
  await write('imported-media/chatgpt/file_01.png', 'photo');
  const tags = ['conversation:c1', 'title:boat_knot'];
  const shown = {
    data: { imageRefs: [{ id: 'sediment://file_01', width: 40, height: 30 }, { id: 'file_99' }] },
  };
  const { graph, ...result } = await convert('ChatGPT', 'boat_knot.jsonl', [
    say('user', 'Which knot?', tags, { id: 'm1', ...shown }),
    say('assistant', 'A bowline.', [...tags, 'model:gpt-5'], { id: 'm2' }),
    say('user', 'ok', tags, { id: 'm2' }),
  ]);
  expect(result).toMatchObject({ title: 'boat knot', projectName: 'boat-knot', messageCount: 3 });

  // Three messages and one picture give four nodes, with the picture ahead of the question it was
  // shown in. The missing file_99 gets no node.
  const [image, question, answer, reply] = graph.nodes as [CanvasNode, CanvasNode, CanvasNode, CanvasNode];
  expect(graph.nodes).toMatchObject([
    { type: 'imageContext', position: { x: 100, y: 0 }, data: { projectId: result.projectId } },
    { id: 'm1', type: 'gptInput', position: { x: 100, y: 252 }, data: { userMessage: 'Which knot?' } },
    { id: 'm2', type: 'gptResponse', data: { label: 'GPT', content: 'A bowline.', model: 'gpt-5' } },
    { type: 'gptInput', data: { interactionState: 'sent' } },
  ]);
  expect(graph.edges.map(({ source, target }) => [source, target])).toEqual([
    [image.id, question.id],
    [question.id, answer.id],
    [answer.id, reply.id],
  ]);
  // The third message repeats the id m2. It needs a new one, as the edges name their nodes by id
  // and could not tell the two apart.
  expect(reply.id).not.toBe('m2');

  const picture = (name: string) => api.request(`/converter/picture?source=ChatGPT&name=${name}`);
  expect(await (await picture('file_01')).text()).toBe('photo');
  expect((await picture('file_99')).status).toBe(404);
  // Joined to the folder of imported media, this source and name would lead to the memories folder
  // of the profile, so it has to be answered like a missing picture.
  expect((await api.get('/converter/picture?source=..&name=memories')).status).toBe(404);

  // The node's own file path, read in the name of the new project, must give the same picture.
  const raw = new URLSearchParams({ filePath: String(image.data.filePath), projectId: result.projectId });
  expect(await (await api.request(`/fs/raw?${raw}`)).text()).toBe('photo');
  expect((await listConversations('ChatGPT')).conversations).toMatchObject([
    { title: 'boat knot', messageCount: 3, imageCount: 1, isConverted: true },
  ]);
});

// Each row gives a source, a file and the expected node types. For Cursor, a named role or model
// decides: o3-mini makes a gptResponse, and a line with neither is a claudeResponse. In the
// Twitter file the torn line and the numeric content drop out, which leaves one node. The Gemini
// entries name no speaker, so they alternate, and the empty one keeps its turn. In the ChatGPT
// tree the path runs from current_node c through b to a; the node called left is not on it, and a
// has no message.
test.each<[string, string, string, string[]]>([
  [
    'Cursor',
    'a.jsonl',
    '{"text":"x","role":"user"}\n{"text":"y","model":"o3-mini"}\n{"text":"z"}',
    ['claudeInput', 'gptResponse', 'claudeResponse'],
  ],
  ['Twitter', 'a.jsonl', 'torn {\n{"content":5}\n{"message":"x"}', ['lumoraResponse']],
  [
    'Gemini',
    'a.json',
    '[{"content":"x"},{"content":""},{"text":"z"}]',
    ['geminiInput', 'geminiResponse', 'geminiInput'],
  ],
  ['Grok', 'a.json', '{"name":"Talk","messages":[{"author":{"role":"user"},"content":"x"}]}', ['grokInput']],
  [
    'ChatGPT',
    'export.jsonl',
    JSON.stringify({
      title: 'Talk',
      current_node: 'c',
      mapping: {
        a: { parent: null, message: null },
        b: { parent: 'a', message: { author: { role: 'user' }, content: { parts: ['x', {}] } } },
        left: { parent: 'b', message: { author: { role: 'assistant' }, content: { parts: ['left'] } } },
        c: { parent: 'b', message: { author: { role: 'assistant' }, content: { parts: ['z'] } } },
      },
    }),
    ['gptInput', 'gptResponse'],
  ],
])('%s: the nodes of %s follow who has spoken', async (source, filename, content, types) => {
  const { graph } = await convert(source, filename, content);
  expect(graph.nodes.map(({ type }) => type)).toEqual(types);
});

test('what a model has drawn in a conversation counts as generated, and what the user has shown as pasted', async () => {
  for (const name of ['file_11.png', 'file_12.png']) await write(`imported-media/chatgpt/${name}`, 'x');
  const showing = (id: string) => ({ data: { imageRefs: [{ id }] } });
  const { projectId } = await convert('ChatGPT', 'heron.jsonl', [
    say('user', 'Like this one?', [], showing('file_11')),
    say('assistant', 'Here is the heron.', [], showing('file_12')),
  ]);
  const images: MediaLibraryImage[] = (await api.get('/media/library')).body.images;
  // Limited to this project, as pictures from other tests may be in the library, too.
  const types = images
    .filter((image) => image.projectId === projectId)
    .map(({ fileName, type, mtime }) => `${fileName} ${type} ${new Date(mtime).toISOString()}`);
  // The time that say gives each message by default. The library must show it instead of the
  // moment at which the test wrote the file.
  const saidAt = '2026-10-02T08:00:00.000Z';
  expect(types.sort()).toEqual([`file_11.png pasted ${saidAt}`, `file_12.png generated ${saidAt}`]);
});

test('a chat whose title begins with that of another one is listed, too', async () => {
  // Python is the beginning of Python-Help, and -home-ann that of the longer name after it. None
  // of the four may be taken for a part of another.
  const names = ['Python.jsonl', 'Python-Help.jsonl', '-home-ann.jsonl', '-home-ann-Documents-boat.jsonl'];
  for (const name of names) await write(`memories/Titles/imported/${name}`, [say('user', 'How?')]);
  const { conversations } = await listConversations('Titles');
  expect(conversations.map(({ filename }: { filename: string }) => filename).sort()).toEqual(names.sort());
});

test('a chat without a title is called by what it begins with, and not by its id', async () => {
  const filename = 'd4000001-e58a-4b6e-a46f-f876d4236507.jsonl';
  const tags = ['conversation:d4000001-e58a-4b6e-a46f-f876d4236507'];
  // The id stands both in the file name and in the tag, so neither serves as a title. Of the first
  // message just the first line is taken, without the second sentence.
  const { title } = await convert('ChatGPT', filename, [say('user', 'Which rope?\nIt is wet.', tags)]);
  expect(title).toBe('Which rope?');
  const { conversations } = await listConversations('ChatGPT');
  expect(conversations).toContainEqual(expect.objectContaining({ filename, title }));
});

test('what an older export has added later stands where it was said', async () => {
  const at = (second: number) => ({ timestamp: `2026-10-02T08:00:0${second}.000Z` });
  // The lines stand in the order 1, 3, 2 by their seconds. Both of the last two are from the
  // assistant, and here the time decides which comes first.
  const { graph } = await convert('ChatGPT', 'notice.jsonl', [
    say('user', 'Write my notice', ['conversation:n'], at(1)),
    say('assistant', 'It stands beside our chat', ['conversation:n'], at(3)),
    say('assistant', 'Dear Ms. Hofer', ['conversation:n'], at(2)),
  ]);
  const said = graph.nodes.map(({ data }) => data.content);
  expect(said).toEqual(['Write my notice', 'Dear Ms. Hofer', 'It stands beside our chat']);
  const { conversations } = await listConversations('ChatGPT');
  // The latest time is wanted, second 3 from the middle line, and not that of the last line, which
  // is second 2.
  expect(
    conversations.find(({ filename }: { filename: string }) => filename === 'notice.jsonl'),
  ).toMatchObject({
    lastTimestamp: at(3).timestamp,
  });
});

test.each([
  // Of which the second question has only got the time of the chat.
  ['a question without a time', [1, 2, 0, 4]],
  ['questions by a clock that is ahead', [5, 2, 9, 7]],
])('%s stands before its answer', async (_, seconds) => {
  const texts = ['Which knot?', 'A bowline.', 'And for two ropes?', 'A sheet bend.'];
  // Even places are questions, odd ones answers. Sorted by time alone, the seconds 1, 2, 0, 4
  // would put the second question on top, and 5, 2, 9, 7 would put each answer before its
  // question. The order of the file has to win in both cases.
  const lines = texts.map((text, place) => {
    const timestamp = `2026-10-02T08:00:0${seconds[place]}.000Z`;
    return say(place % 2 ? 'assistant' : 'user', text, ['conversation:n'], { timestamp });
  });
  const { graph } = await convert('ChatGPT', `knots-${seconds[0]}.jsonl`, lines);
  expect(graph.nodes.map(({ data }) => data.content)).toEqual(texts);
});

test('a file that another program has written shows its times, too', async () => {
  const timestamp = '2026-10-02T08:00:05.000Z';
  // Written as a string because JSON.stringify puts no space after a colon; a reader that searched
  // for the exact text it produces would miss these times.
  await write('memories/Tools/imported/spaced.jsonl', `{"content": "Ahoy", "timestamp": "${timestamp}"}`);
  const { conversations } = await listConversations('Tools');
  expect(conversations).toMatchObject([{ firstTimestamp: timestamp, lastTimestamp: timestamp }]);
});

test('chats that share a file stand side by side, each a chain of its own', async () => {
  const [first, second] = [['conversation:1'], ['conversation:2']];
  // The lines of the two chats are interleaved, so the tag and not the neighbouring line has to
  // decide what follows what.
  const { graph } = await convert('Claude', 'new_chat.jsonl', [
    say('user', 'one', first),
    say('user', 'two', second),
    say('assistant', 'two!', second),
    say('assistant', 'one!', first),
  ]);
  const textOf = (id: string) => graph.nodes.find((node) => node.id === id)!.data.content;
  expect(graph.edges.map(({ source, target }) => [textOf(source), textOf(target)])).toEqual([
    ['one', 'one!'],
    ['two', 'two!'],
  ]);
  // The nodes come grouped by chat, the first at x 100 and the second at 1300, although the file
  // mixes them.
  expect(graph.nodes.map(({ position }) => position.x)).toEqual([100, 100, 1300, 1300]);
});

// The second value is the name the project gets. Spaces become dashes and letters turn small,
// while Japanese characters stay. A name that begins with a dash gets chat- in front, so -- ideas
// first becomes ---ideas and then chat----ideas. The same happens to con, a device name that
// Windows reserves. Dots and slashes leave nothing to use, hence untitled.
test.each([
  ['Trip', 'trip'],
  ['-- ideas', 'chat----ideas'],
  ['con', 'chat-con'],
  ['../..', 'chat-untitled'],
  ['東京の旅', '東京の旅'],
])('each conversion of "%s" gets a place of its own', async (title, name) => {
  const messages = [say('user', 'Hello', [`title:${title}`])];
  const first = await convert('Claude', 'a.jsonl', messages);
  // A new project is appended, so it is the last in the index.
  const { projects } = JSON.parse(await readFile(indexPath, 'utf8'));
  expect(projects.at(-1)).toMatchObject({ name, source: 'Claude', originalFile: 'a.jsonl' });
  // The canvas looks for no converted graphs among Lumora's own.
  const second = await convert('Lumora', 'a.jsonl', messages);
  // The graphs of removed projects stay.
  await writeFile(indexPath, '{"projects":[]}');
  // With the index emptied, it can no longer tell which graph ids are taken; the third conversion
  // must still not reuse one.
  const third = await convert('Gemini', 'a.jsonl', messages);
  expect(new Set([first, second, third].map(({ graphId }) => graphId)).size).toBe(3);
});

test('a batch goes on past what it cannot convert', async () => {
  await write('memories/Claude/imported/good.jsonl', [say('user', 'Hello')]);
  // One good name, one that does not exist, one that climbs out of the memories folder, and an
  // empty one, which would name the folder itself. The last three have to end in the same error,
  // in the order they were sent, while the whole request still answers 200.
  const filenames = ['good.jsonl', 'missing.jsonl', '../../../secret.json', ''];
  const { status, body } = await api.post('/converter/batch-convert', { source: 'Claude', filenames });
  expect(status).toBe(200);
  expect(body.converted).toMatchObject([{ filename: 'good.jsonl', messageCount: 1 }]);
  expect(body.errors.map(({ error }: { error: string }) => error)).toEqual(
    filenames
      .slice(1)
      .map((name) => `Source file not found: ${join(memoryPath, 'Claude', 'imported', name)}`),
  );
});

test('a damaged list of projects keeps what can be read, and takes the new one', async () => {
  // The text breaks off inside the second entry. The first one is complete and must survive the
  // rewrite that adds the new project; what becomes of the second is not checked.
  await writeFile(indexPath, '{"projects": [{"id": "a", "name": "Boats", "folderName": "boats"}, {"id": "b"');
  await write('memories/Claude/imported/a.jsonl', [say('user', 'Hello')]);
  const file = { source: 'Claude', subfolder: 'imported', filename: 'a.jsonl' };
  const { body } = await api.post('/convert-file', file);
  const { projects } = JSON.parse(await readFile(indexPath, 'utf8'));
  expect([projects[0].name, projects.at(-1).id]).toEqual(['Boats', body.projectId]);
});

test('a project learns what later imports have brought of its conversation', async () => {
  const tags = ['conversation:hive'];
  const talk = [
    say('user', 'Name my boat', tags, { id: 'q1' }),
    say('assistant', 'Seabird.', tags, { id: 'a1' }),
    say('user', 'Longer', tags, { id: 'q2' }),
  ];
  const { projectId } = await convert('ChatGPT', 'boat.jsonl', talk);
  const find = async (): Promise<LaterMessages> =>
    (await api.post('/converter/later-messages', { projectId })).body;
  // Takes the number from the list of conversations, while find asks for the messages themselves.
  // The two are checked side by side because they must agree.
  const countLater = async () => {
    const { conversations } = await listConversations('ChatGPT');
    return conversations.find(({ filename }: { filename: string }) => filename === 'boat.jsonl').laterCount;
  };
  expect(await countLater()).toBe(0);
  expect((await find()).chats).toEqual([]);

  // There are as many messages as before: the user has written another one in the place of the last.
  const left = say('user', 'Longer', [...tags, LEFT_TAG], { id: 'q2' });
  const shorter = say('user', 'Shorter', tags, { id: 'q3' });
  // Four lines now, of which q2 is marked as left. That makes three messages in the chat, as at
  // the conversion, with q3 in the place of q2.
  await write('memories/ChatGPT/imported/boat.jsonl', [...talk.slice(0, 2), left, shorter]);
  expect(await countLater()).toBe(1);
  const { chats, taken } = await find();
  // The earlier ids run backwards from the new message. The left q2 is not among them, so the new
  // node can be attached to a1, the nearest one that still counts.
  expect(chats).toMatchObject([
    { nodes: [{ id: 'q3', data: { userMessage: 'Shorter' } }], earlierIds: ['a1', 'q1'] },
  ]);

  // Projects of earlier versions know only how many messages there were.
  const index = JSON.parse(await readFile(indexPath, 'utf8'));
  // Without this field the search must still arrive at the same q3.
  delete index.projects.at(-1).lastMessageId;
  await writeFile(indexPath, JSON.stringify(index));
  expect((await find()).chats).toEqual(chats);

  // What find returned as taken is sent back as it is. From then on q3 counts as known, and both
  // ways of asking give nothing.
  await api.post('/converter/taken-messages', { projectId, ...taken });
  expect(await countLater()).toBe(0);
  expect((await find()).chats).toEqual([]);

  // On the canvas it goes on below what lies in the archive by now.
  const archive = (message: Message) => ({ ...message, tags: [...(message.tags ?? []), DELETED_TAG] });
  const archived = [...talk.slice(0, 2), shorter].map(archive);
  await write('memories/ChatGPT/imported/boat.jsonl', [...archived, say('user', 'Why?', tags, { id: 'q4' })]);
  // The archived messages are no news themselves, but their ids are still named, newest first, so
  // that q4 finds its place below q3.
  expect((await find()).chats).toMatchObject([{ nodes: [{ id: 'q4' }], earlierIds: ['q3', 'a1', 'q1'] }]);
});

test("the user's documents from a project are no chats, and nobody else's words", async () => {
  // Has no speaker tag. The conversion shows it as something the user put in, while the list of
  // chats leaves it out, although both read the same file.
  const document = { type: 'claude_project_document', content: '# Hives', tags: ['source:claude'] };
  const { graph } = await convert('Claude', 'bee_year_hives-md.jsonl', [document]);
  expect(graph.nodes).toMatchObject([{ type: 'claudeInput', data: { userMessage: '# Hives' } }]);
  const { conversations } = await listConversations('Claude');
  expect(conversations.map(({ filename }: { filename: string }) => filename)).not.toContain(
    'bee_year_hives-md.jsonl',
  );
});

test('what the user has deleted is neither listed nor read or converted, until it comes back', async () => {
  const tags = ['source:chatgpt', 'conversation:gone'];
  await write('memories/ChatGPT/imported/gone.jsonl', [
    say('user', 'Where lies the hazelnut?', tags, { id: 'gone1' }),
    say('assistant', 'Under the hazelnut tree.', tags, { id: 'gone2' }),
  ]);
  // The control: here just the second message is deleted, so the file must stay in the list with
  // one message.
  await write('memories/ChatGPT/imported/left.jsonl', [
    say('user', 'Where lies the walnut?', ['conversation:left'], { id: 'left1' }),
    say('user', 'And the hazelnut?', ['conversation:left'], { id: 'left2' }),
  ]);
  const file = { source: 'ChatGPT', subfolder: 'imported', filename: 'gone.jsonl' };
  const search = async (text: string) =>
    (await api.get(`/converter/search?q=${encodeURIComponent(text)}`)).body.files;
  const findIn = async () => {
    const { files } = (await api.get('/memory-sources/ChatGPT/imported/files')).body;
    const listed = [...files, ...(await listConversations('ChatGPT')).conversations];
    // The files are listed with a name, the conversations with a filename, and the default brings
    // both together. Each chat therefore appears twice in the counts. The pattern drops the
    // ChatGPT files of other tests, and the first four letters are enough to tell gone from left.
    const counts = listed.flatMap(({ name, filename = name, messageCount }) =>
      /gone|left/.test(filename) ? `${filename.slice(0, 4)} ${messageCount}` : [],
    );
    const read = await api.request('/memory-sources/ChatGPT/imported/content/gone.jsonl');
    return { counts: counts.sort(), read: read.status };
  };
  // In any order, without regard to case and accents.
  expect(await search('LÍES hazelnut')).toEqual(['ChatGPT/gone.jsonl', 'ChatGPT/left.jsonl']);
  expect(await search('tree hazel')).toEqual(['ChatGPT/gone.jsonl']);
  // Each word occurs in some file, but no file has both. In the first search above, left.jsonl is
  // found though its two words stand in different messages.
  expect(await search('tree walnut')).toEqual([]);
  // It is opened where it was said.
  expect((await api.get('/converter/search?q=tree%20hazel')).body.messageIds).toEqual(['gone2']);
  await api.post('/archived-memories/archive', { ids: ['gone1', 'left2'] });
  expect(await search('hazelnut')).toEqual([]);
  // The answer gone2 was not named in the request, yet it is expected to go along with its
  // question gone1, which empties the chat. The question left1 stays, as it was said before left2.
  expect(await findIn()).toEqual({ counts: ['left 1', 'left 1'], read: 404 });
  expect((await api.post('/convert-file', file)).status).toBe(500);
  await api.post('/archived-memories/restore', { ids: ['gone1', 'left2'] });
  // Restoring the same two ids has to bring back all four messages, gone2 included.
  expect(await findIn()).toEqual({ counts: ['gone 2', 'gone 2', 'left 2', 'left 2'], read: 200 });
  expect((await api.post('/convert-file', file)).body).toMatchObject({ messageCount: 2 });
});
