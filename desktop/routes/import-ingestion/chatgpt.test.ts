/*
 * Drives the ChatGPT import routes against real folders: the tests build exports as folders,
 * archives or uploads, import them, and compare the answers with the stored lines, the copied
 * pictures and the job list. Each test opens a profile of its own, while the exports lie in one
 * temporary folder that is removed at the end. Within a test the order of imports matters, since
 * the later ones are judged by what the earlier ones left behind.
 */
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import { MemoryManager } from '#store/memory-manager.js';
import { readShownLines } from '#store/shards/deleted-lines.js';
import { createTestConversation } from '../../../src/backend/server/utils/importers/chatgpt/test-exports.js';
import { openPastConversations } from '../../memory/past-conversations.js';
import { sweepPictures } from '../../utils/system/images/picture-sweep.js';
import { createChatGptImportRoutes } from './chatgpt.js';
import { openImportProfile, packZip, type TestFiles, writeFiles } from './test-import-profile.js';

/**
 * Created before any test runs. Every export gets a fresh subfolder in it, so tests cannot
 * overwrite each other's files.
 */
const folder = await mkdtemp(join(tmpdir(), 'chatgpt-'));
afterAll(() => rm(folder, { recursive: true }));

/**
 * Adds shortcuts to the plain import profile. The upload sends one file through the form route,
 * importFrom names a path on disk for the other route, and readFiles gives the stored messages by
 * file name.
 */
async function openProfile() {
  const profile = await openImportProfile(createChatGptImportRoutes);
  return {
    ...profile,
    readFiles: () => profile.readImported('ChatGPT'),
    upload: (name: string, content: unknown) =>
      profile.upload('/import-chatgpt-file', { chatgptFile: [name, content] }),
    importFrom: (directoryPath: string) => profile.api.post('/import-openai-export', { directoryPath }),
  };
}

async function writeExport(files: TestFiles): Promise<string> {
  const path = await mkdtemp(join(folder, 'export-'));
  await writeFiles(path, files);
  return path;
}

/** As it was downloaded. */
async function writeArchive(files: TestFiles): Promise<string> {
  // Each archive has the same file name, so each needs a folder of its own.
  const path = join(await mkdtemp(join(folder, 'download-')), 'export.zip');
  await writeFile(path, await packZip(files));
  return path;
}

test('an export arrives as it was downloaded, with its pictures', async () => {
  const { profileRoot, memoryPath, readFiles, importFrom, registry } = await openProfile();
  const shown = {
    content_type: 'image_asset_pointer',
    asset_pointer: 'sediment://file_01ab',
    width: 40,
    height: 30,
  };
  // Becomes one stored text: the picture as '[Image 40x30]', then the question, then a line for
  // the attachment, which is named but not contained in the export.
  const question = { content_type: 'multimodal_text', parts: [shown, 'Will it hold?'] };
  const instructions = {
    role: 'user',
    content: { content_type: 'user_editable_context', user_instructions: 'Be brief' },
    metadata: { is_visually_hidden_from_conversation: true },
  };
  const remembered = { role: 'assistant', recipient: 'bio', text: 'Has a boat' };
  // Neither message mentions a picture. Only library_files.json ties file_02cd to the message with
  // the suffix -1, which is the second one because places count from 0.
  const drawing = createTestConversation('Stamp', ['Draw a heron', 'Here it is']);
  const path = await writeArchive({
    'conversations-000.json': [
      createTestConversation('Roof rack!', [
        { content: question, metadata: { attachments: [{ name: 'Rack manual.pdf' }] } },
        'Yes.',
        { text: 'left', after: 1 },
        { text: 'Really?', role: 'user', after: 1 },
      ]),
      {},
      createTestConversation('New chat', [instructions, 'ok', instructions, 'ok', remembered]),
    ],
    'conversations-001.json': [
      createTestConversation('New chat', ['ok', 'ok']),
      createTestConversation('天气', ['冷吗', '冷']),
      drawing,
    ],
    'file_01ab-sanitized.dat': 'photo',
    'file_02cd.dat': 'heron',
    'conversation_asset_file_names.json': {
      'file_01ab-sanitized.dat': 'Rack.png',
      'file_02cd.dat': 'drawn/heron.webp',
    },
    'library_files.json': [
      { file_id: 'file_02cd', library_file_category: 'generated', origination_message_id: `${drawing.id}-1` },
    ],
  });

  // The five conversations give 3 + 2 + 2 + 2 + 2 messages. 'Roof rack!' has four, but 'left' is
  // on a branch that 'Really?' replaced. The empty object in the list counts neither as a
  // conversation nor as an error.
  const counted = { imported: 11, skippedDuplicates: 0, conversations: 5 };
  // Three messages hold instructions or a remembered fact, but 'Be brief' occurs twice, so the
  // count is 2.
  const leftOut = { files: { count: 1, example: 'Rack manual.pdf' }, remembered: { count: 2 } };
  const { status, body } = await importFrom(path);
  expect({ status, body }).toMatchObject({
    status: 200,
    body: { success: true, ...counted, errors: [], imagesCopied: 2, leftOut },
  });
  const [job] = registry.listJobs();
  expect(job).toMatchObject({
    type: 'import-openai',
    status: 'completed',
    result: { ...counted, errors: 0, leftOut },
  });

  const files = await readFiles();
  // Five files for five conversations, although two of them are both called 'New chat' and one
  // title has no Latin letters.
  const texts = Object.values(files).map((messages) => messages.map(({ content }) => content));
  expect(texts).toHaveLength(5);
  expect(texts).toContainEqual(['冷吗', '冷']);
  expect(files['roof_rack.jsonl']).toMatchObject([
    {
      content: '[Image 40x30]\nWill it hold?\n[Attached: Rack manual.pdf]',
      timestamp: '2026-10-14T17:46:40.000Z',
      type: 'imported_chatgpt_memory',
      data: { imageRefs: [{ id: 'file_01ab', width: 40, height: 30 }] },
    },
    {
      content: 'Yes.',
      tags: expect.arrayContaining(['speaker:assistant', 'model:gpt-5-3', 'title:roof_rack']),
    },
    { content: 'Really?' },
  ]);
  // Nothing in the export tells the size of the drawn picture, so width and height are 0.
  expect(files['stamp.jsonl']![1]!.data).toEqual({
    title: 'Stamp',
    imageRefs: [{ id: 'file_02cd', width: 0, height: 0 }],
  });
  const media = join(profileRoot, 'imported-media', 'chatgpt');
  // The name comes from the id in the asset pointer, the ending from the name listed for the file:
  // 'drawn/heron.webp' gives .webp. The contents here are plain words, so no ending could be read
  // from them.
  expect((await readdir(media)).sort()).toEqual(['file_01ab.png', 'file_02cd.webp']);

  // A second store opened on the same folder finds the same 11 messages, which shows that they are
  // on disk and carry the right type.
  const store = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
  expect(await store.countByType('imported_chatgpt_memory')).toBe(11);
});

test('the next export adds only what is new', async () => {
  const { importFrom, upload, readFiles } = await openProfile();
  const trip = createTestConversation('Trip', ['ok', 'ok', 'Thanks!']);
  await importFrom(await writeExport({ 'conversations.json': [trip] }));

  // Keeps the id of the first trip, so its first three messages count as known and only the last
  // 'ok' is new, although its text occurs earlier in the chat.
  const longer = createTestConversation('Trip', ['ok', 'ok', 'Thanks!', 'ok'], {
    id: trip.id,
    conversation_id: trip.id,
  });
  // Same title and same text as a message already stored, but another conversation, so it must be
  // imported and must get its own file.
  const other = createTestConversation('Trip', ['Thanks!']);
  const { body } = await upload('Conversations.JSON', [other, longer]);
  expect(body).toEqual({ success: true, imported: 2, skippedDuplicates: 3, conversations: 2, errors: [] });
  const texts = Object.values(await readFiles()).map((messages) => messages.map(({ content }) => content));
  expect(texts).toEqual([['ok', 'ok', 'Thanks!', 'ok'], ['Thanks!']]);
});

test('the picture of a deleted message does not come back with the next export', async () => {
  const { profileRoot, memoryPath, importFrom, upload } = await openProfile();
  // The id is also a text part of the message, so the test can find the stored entry by its
  // content later on.
  const show = (id: string) => ({
    content: {
      content_type: 'multimodal_text',
      parts: [{ content_type: 'image_asset_pointer', asset_pointer: `sediment://${id}` }, id],
    },
  });
  const chats = [createTestConversation('Knee', [show('file_01'), 'Rest', show('file_02')])];
  // The conversations alone, at first.
  await upload('conversations.json', chats);
  const path = await writeExport({
    'conversations.json': chats,
    'file_01.png': 'scan',
    'file_02.png': 'garden',
  });
  const listPictures = () => readdir(join(profileRoot, 'imported-media', 'chatgpt'));
  // The messages are already known from the upload, yet their pictures are still fetched, because
  // the upload had none to offer.
  expect((await importFrom(path)).body).toMatchObject({ imagesCopied: 2 });
  const memory = new MemoryManager({ baseMemoryPath: memoryPath });
  const scan = (await memory.getMemories()).find(({ content }) => content.includes('file_01'))!;
  await memory.deleteEntriesBatch([scan.id]);
  // Sweeps once now and once with the clock a day ahead. The check comes after both, by which time
  // the picture of the deleted message must be gone and the other one still there.
  for (const days of [0, 1]) {
    await sweepPictures(profileRoot, { clock: createTestClock(Date.now() + days * DAY_MS) });
  }
  expect(await listPictures()).toEqual(['file_02.png']);
  const { body } = await importFrom(path);
  // The export still contains both files, but only the picture whose message still exists counts
  // as copied.
  expect(body).toMatchObject({ imported: 0, imagesCopied: 1 });
  expect(body).not.toHaveProperty('leftOut');
  expect(await listPictures()).toEqual(['file_02.png']);
});

test('a chat reads as the user last saw it, also when they have gone on from an earlier question since', async () => {
  const { memoryPath, importFrom } = await openProfile();
  // Places 2 and 3 are the first branch. Place 4 follows place 1 again and starts the second, so
  // both share 'Hello' and 'Hi'.
  const chat = createTestConversation('Job', [
    'Hello',
    'Hi',
    'I quit',
    { text: 'Brave', time: null },
    { text: 'I stay', role: 'user', after: 1, time: 1_795_000_000 },
    { text: 'Good', role: 'assistant', time: 1_795_000_001 },
  ]);
  const importUntil = async (place: number, mapping: object = chat.mapping) => {
    // The current_node decides which branch the chat shows: 3 ends at 'Brave', 5 at 'Good'.
    const told = { ...chat, mapping, current_node: `${chat.id}-${place}` };
    return importFrom(await writeExport({ 'conversations.json': [told] }));
  };
  const memory = new MemoryManager({ baseMemoryPath: memoryPath });
  const { readConversation } = openPastConversations(memory);
  const read = async () => (await readConversation(chat.id))?.messages.map(({ text }) => text);
  const before = ['Hello', 'Hi', 'I quit', 'Brave'];

  // An earlier state of the chat, in which the last answer does not exist yet.
  const early = Object.fromEntries(Object.entries(chat.mapping).slice(0, 5));
  await importUntil(3, early);
  expect(await read()).toEqual(before);
  // 'Hello' and 'Hi' are known, 'I stay' and 'Good' are new.
  expect((await importUntil(5)).body).toMatchObject({ imported: 2, skippedDuplicates: 2 });
  // An older export changes nothing.
  await importUntil(3, early);
  expect(await read()).toEqual(['Hello', 'Hi', 'I stay', 'Good']);
  // The replaced branch must vanish from search, from the list of memories and from the shown
  // lines of the file, not just from the conversation view.
  expect(await memory.search('quit')).toEqual([]);
  expect(await memory.getMemories()).toHaveLength(4);
  const file = await readFile(join(memoryPath, 'ChatGPT/imported/job.jsonl'));
  expect(readShownLines(file).toString()).not.toMatch(/quit|Brave/);
  // Here the export holds both branches and ends at place 3. Unlike the cut one it is not behind
  // what is stored, so the chat switches back.
  await importUntil(3);
  expect(await read()).toEqual(before);

  // Who deletes all that is shown deletes the other versions with it.
  const { messages } = (await readConversation(chat.id))!;
  // One shown message can stand for several stored entries, so all its ids are collected.
  await memory.deleteEntriesBatch(messages.flatMap(({ ids }) => ids));
  // Asking for deleted entries too shows that the hidden branch has not stayed behind.
  expect(await memory.getMemories({ withDeleted: true })).toEqual([]);
});

test('an older export that comes after a newer one adds what that leaves out, and nothing that the user has changed since', async () => {
  const { memoryPath, importFrom } = await openProfile();
  const chat = createTestConversation('Job', [
    'Write my notice',
    { text: 'Dear Ms. Hofer', role: 'assistant' },
    { text: 'It stands beside our chat', role: 'assistant' },
    { text: 'Sterner', role: 'user' },
    { text: 'I demand', role: 'assistant' },
    { text: 'Warmer', role: 'user', after: 2, time: 1_795_000_000 },
    { text: 'I ask', role: 'assistant', time: 1_795_000_001 },
  ]);
  const tell = async (places: number[]) => {
    const nodes = places.map((place, index) => {
      const node = (chat.mapping as Record<string, object>)[`${chat.id}-${place}`];
      // Links each node to the one listed before it, so a place that is left out does not break
      // the chain. For [0, 2, 5, 6] the parent of 2 becomes 0.
      return [`${chat.id}-${place}`, { ...node, parent: index ? `${chat.id}-${places[index - 1]}` : null }];
    });
    const told = { ...chat, mapping: Object.fromEntries(nodes), current_node: `${chat.id}-${places.at(-1)}` };
    return (await importFrom(await writeExport({ 'conversations.json': [told] }))).body;
  };
  expect(await tell([0, 2, 5, 6])).toMatchObject({ imported: 4 });
  // Place 1 is added, places 0 and 2 are known. Places 3 and 4 are on the branch that 'Warmer'
  // replaced, so they count neither as imported nor as skipped.
  expect(await tell([0, 1, 2, 3, 4])).toMatchObject({ imported: 1, skippedDuplicates: 2 });
  const { readConversation } = openPastConversations(new MemoryManager({ baseMemoryPath: memoryPath }));
  const said = (await readConversation(chat.id))?.messages.map(({ text }) => text);
  expect(said).toEqual(['Write my notice', 'Dear Ms. Hofer', 'It stands beside our chat', 'Warmer', 'I ask']);
});

test('the next export gives known chats their names, and changes nothing else of them', async () => {
  const { importFrom, upload, readFiles, memoryPath } = await openProfile();
  const ferry = createTestConversation('Fähre: Tórshavn?', ['When?', 'At noon']);
  const trip = createTestConversation('Trip', ['Where to?', 'Skye', 'Not with him']);
  await importFrom(await writeExport({ 'conversations.json': [ferry, trip] }));
  const lines = Object.values(await readFiles()).flat();

  // Earlier versions kept a title in small letters alone, and all chats of a title in one file.
  const folder = join(memoryPath, 'ChatGPT', 'imported');
  // This is the import folder of the profile; inside this test the name hides the shared temporary
  // folder.
  await rm(folder, { recursive: true });
  // Dropping data removes the exact title and leaves only the tag, such as 'title:trip'.
  const old = lines.map(({ data, ...line }) => `${JSON.stringify(line)}\n`);
  await writeFiles(folder, { 'chats.jsonl': old.join('') });
  const store = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
  const unwanted = (await store.getMemories()).find(({ content }) => content === 'Not with him')!;
  await store.deleteEntriesBatch([unwanted.id]);

  const next = [ferry, { ...trip, title: 'Isle of Skye' }];
  // All five messages are skipped, including the deleted one, which must not return.
  const counts = { imported: 0, skippedDuplicates: 5, conversations: 2 };
  expect((await upload('conversations.json', next)).body).toMatchObject(counts);
  // What the file should hold afterwards: the deleted line is gone, the lines of the trip carry
  // the new title in tag and data, and the ferry lines have their exact title back. The messages
  // stay together in chats.jsonl.
  const renamed = lines
    .filter(({ content }) => content !== unwanted.content)
    .map((line) => {
      if (!line.tags.includes('title:trip')) return line;
      const tags = line.tags.map((tag) => (tag === 'title:trip' ? 'title:isle_of_skye' : tag));
      return { ...line, tags, data: { title: 'Isle of Skye' } };
    });
  expect(await readFiles()).toEqual({ 'chats.jsonl': renamed });

  // Importing the same export again must not replace the file. A replacement would normally show
  // as a new inode number.
  const { ino } = await stat(join(folder, 'chats.jsonl'));
  await upload('conversations.json', next);
  expect((await stat(join(folder, 'chats.jsonl'))).ino).toBe(ino);
});

test('an older export brings no old titles, and neither layout a drawn picture twice', async () => {
  const ids = { id: 'c1', conversation_id: 'c1' };
  const picture = {
    content_type: 'image_asset_pointer',
    asset_pointer: 'sediment://file_01',
    width: 9,
    height: 9,
  };
  const tool = {
    role: 'tool',
    content: { content_type: 'multimodal_text', parts: [picture] },
    time: 1_792_000_000,
  };
  const ask = { text: 'Draw a seal', time: 1_791_999_999 };
  const answer = { id: 'm2', role: 'assistant', text: 'Here it is', time: 1_792_000_001 };
  const older = { 'conversations.json': [createTestConversation('New chat', [ask, tool, answer], ids)] };
  // The newer layout has no tool message; the picture hangs on the answer m2 instead. Importing
  // both layouts could therefore attach it to two messages.
  const drawn = { file_id: 'file_01', library_file_category: 'generated', origination_message_id: 'm2' };
  // The messages of c1 have the same times in both exports, so they cannot tell which is newer.
  // This chat is later than anything in the older export.
  const later = createTestConversation('Ferry', [{ text: 'When?', time: 1_793_000_000 }]);
  const today = {
    'conversations-000.json': [createTestConversation('Seal', [ask, answer], ids), later],
    'library_files.json': [drawn],
  };
  // Covers an older export that arrives after the newer one as well as one that arrives before it.
  // Each order starts with an empty profile.
  for (const exports of [
    [older, today, older],
    [today, older],
  ]) {
    const { importFrom, readFiles } = await openProfile();
    for (const files of exports) await importFrom(await writeExport({ ...files, 'file_01.png': 'seal' }));
    const seal = Object.values(await readFiles())
      .flat()
      .filter(({ tags }) => tags.includes('conversation:c1'));
    // One message alone may carry the picture, whichever layout came first, and every line of the
    // chat must bear the newer title.
    expect(seal.filter(({ data }) => data && 'imageRefs' in data)).toHaveLength(1);
    expect(new Set(seal.map(({ data }) => (data as { title: string }).title))).toEqual(new Set(['Seal']));
  }
});

test('an import that is stopped goes on where it ended', async () => {
  const { importFrom, registry, readFiles, api, profileRoot } = await openProfile();
  const picture = { content_type: 'image_asset_pointer', asset_pointer: 'sediment://file_01' };
  const hi = { content: { content_type: 'multimodal_text', parts: [picture, 'Hi'] } };
  // Two messages in each of 200 chats make 400, and all the chats share one picture.
  const conversations = Array.from({ length: 200 }, (_, place) =>
    createTestConversation(`Chat ${place}`, [hi, 'Hello']),
  );
  const path = await writeExport({ 'conversations.json': conversations, 'file_01.png': 'boat' });
  const earlier = await api.request('/import-openai-progress');
  const events = await api.request('/import-openai-progress');
  // A page that was reloaded takes the place of itself.
  await earlier.body!.cancel();
  const reader = events.body!.pipeThrough(new TextDecoderStream()).getReader();
  expect(await reader.read()).toMatchObject({ value: 'data: {"connected": true}\n\n' });

  // Not awaited yet, because the test has to read the progress and cancel while the import is
  // running.
  const stopped = importFrom(path);
  // The first progress message comes at the fifth conversation, which is 'Chat 4' because the
  // titles count from 0.
  expect((await reader.read()).value).toContain(
    '"current":5,"total":200,"message":"Processing conversation 5/200: \\"Chat 4\\""',
  );
  registry.cancelJob(registry.listJobs()[0]!);
  const { body } = await stopped;
  expect(body).toMatchObject({ success: true, cancelled: true });
  // How far the import gets after the cancellation depends on timing, so the test only requires
  // that it stopped early and works with the reported number from here on.
  expect(body.conversations).toBeLessThan(200);
  expect(await readdir(join(profileRoot, 'imported-media', 'chatgpt'))).toEqual(['file_01.png']);
  expect(registry.listJobs()[0]).toMatchObject({ status: 'completed' });

  // What the first run stored is skipped and the rest is added, so both runs together give 400
  // without a gap or a double.
  expect((await importFrom(path)).body).toMatchObject({
    imported: 400 - body.imported,
    skippedDuplicates: body.imported,
  });
  expect(Object.values(await readFiles()).flat()).toHaveLength(400);
  await reader.cancel();
});

test('what fails is told, and everything else arrives', async () => {
  const { importFrom, registry } = await openProfile();
  // The time is no number, so 'Hello' fails while the other message of the chat is still imported.
  const untimed = createTestConversation('Untimed', ['Hi', { text: 'Hello', time: 'soon' as never }]);
  const path = await writeExport({
    'conversations-1.json': [null, untimed],
    'conversations-2.json': '[{"title": "cut sh',
    'conversations-3.json': [createTestConversation('Last', ['Hi'])],
  });
  const { body } = await importFrom(path);
  expect(body).toMatchObject({ imported: 2, conversations: 2, files: 3 });
  // The broken file is reported twice, once when conversations are counted and once when they are
  // read. Positions in the messages start at 1, and an entry without a title is called 'Untitled'.
  expect(body.errors).toEqual([
    'Failed to count conversations-2.json: The file is cut short',
    'Conversation 1 ("Untitled"): The conversation is empty',
    'Conversation 2 ("Untimed"): Invalid time value',
    'Failed to parse conversations-2.json: The file is cut short',
  ]);

  expect(await importFrom(await writeExport({ 'notes.txt': '' }))).toEqual({
    status: 500,
    body: { error: 'No conversation files found in the specified directory.' },
  });
  // Jobs are listed in the order they began, so index 1 is the import that found no conversations.
  expect(registry.listJobs()[1]).toMatchObject({ status: 'failed' });
});

test('older exports hold their conversations in an archive of its own', async () => {
  const { importFrom, api, readFiles } = await openProfile();
  const conversation = createTestConversation('Old', ['Hi']);
  const inner = await packZip({ 'conversations.json': [conversation], 'file-9z-cat.png': 'cat' });
  const name = 'User Online Activity/Conversations__ab-chatgpt-0001';
  const path = await writeExport({ [`${name}.zip`]: inner });

  // The spaces around the path must be trimmed, or the folder would not be found.
  const { body } = await api.post('/analyze-openai-export', { directoryPath: ` ${path} ` });
  expect(body).toMatchObject({
    success: true,
    conversations: [{ id: conversation.id, title: 'Old', messageCount: 1, contentTypes: { text: 1 } }],
    totalMessages: 1,
    dateRange: { min: '2026-10-14', max: '2026-10-14' },
  });
  // The analysis unpacks the inner archive into a folder of the same name beside it. The import
  // that follows finds archive and folder side by side and must still store the message once.
  expect(await readdir(join(path, name))).toEqual(['conversations.json', 'file-9z-cat.png']);
  expect((await importFrom(path)).body).toMatchObject({ imported: 1 });

  // The same inner archive, now packed inside another one. The message is recognised as known, so
  // both levels were opened.
  const packed = await importFrom(await writeArchive({ [`${name}.zip`]: inner }));
  expect(packed.body).toMatchObject({ imported: 0, skippedDuplicates: 1 });
  expect(Object.keys(await readFiles())).toEqual(['old.jsonl']);
});

test('an uploaded file is gone afterwards, also when it was no use', async () => {
  const { upload, profileRoot } = await openProfile();
  const zip = await packZip({ 'conversations.json': [createTestConversation('Zip', ['Hi'])] });
  expect(await upload('export.zip', zip)).toMatchObject({ status: 200, body: { imported: 1 } });
  expect(await upload('conversations.json', '{"a": ')).toMatchObject({
    status: 500,
    body: { error: 'Failed to import ChatGPT file: The file is cut short', details: expect.any(String) },
  });
  expect(await upload('notes.txt', 'x')).toEqual({
    status: 400,
    body: { error: 'Please upload a JSON file (conversations.json from ChatGPT export).' },
  });
  // Only the memories folder is left in the profile, after one upload that worked, one with broken
  // JSON and one of a wrong type.
  expect((await readdir(profileRoot)).sort()).toEqual(['memories']);
});

// The last path is this test file itself, which exists but is no folder. Only the analysis refuses
// it for that reason, since an import also accepts the path of an archive.
test.each([
  ['import', '', 'directoryPath is required'],
  ['import', '/no/such/place', 'Path not found: /no/such/place'],
  ['analyze', '/no/such/place', 'Directory not found: /no/such/place'],
  ['analyze', import.meta.filename, 'The specified path is not a directory'],
])('%s refuses the path %j', async (action, directoryPath, error) => {
  const { api } = await openProfile();
  expect(await api.post(`/${action}-openai-export`, { directoryPath })).toEqual({
    status: 400,
    body: { error },
  });
});
