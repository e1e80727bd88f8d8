/*
 * Checks the upgrades of a store against real files, mostly by opening a store in an older state
 * and comparing what lies there afterwards. Tests that pass `skipMigrations: false` let the
 * upgrades run after opening and therefore poll for the result; the others call one upgrade
 * directly and await it. The helpers `folder` and `record`, further down, serve the tests of
 * merged conversation files, where names, line order and single bytes matter.
 */
import { appendFile, mkdir, readFile, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readOwnWords } from '../exchanges/user-voice.js';
import { createDeletedFilter } from '../imports/deleted-imports.js';
import { MemoryManager } from '../memory-manager.js';
import { withoutDeletedLines } from '../shards/deleted-lines.js';
import { openStoreCore } from '../store-core.js';
import { createTestStore, toLines } from '../test-store.js';
import { createNoteBackfills } from './backfill-notes.js';
import { removeLostCopies } from './lost-documents.js';
import { dedupeConversationFiles } from './merge-conversations.js';

const { open } = createTestStore();

test('a store of an earlier version is brought into the current layout', async () => {
  // g1.json exists in both source folders, so the old one must stay and the new one must be what
  // loads. notes.txt has another ending than graphs and is not moved. Paths that begin with `../`
  // lie beside the store, in the folder of the profile.
  const files = {
    '../lumora-keystones.json': '{"approved":[]}',
    'Lumora/source/g1.json': '"old"',
    'Kestrelbay/source/g1.json': '"new"',
    'Lumora/imported/g2.json': '2',
    'Lumora/transcripts/t.jsonl': toLines({ id: '1', type: 'a', content: 'said' }),
    'Lumora/source/notes.txt': '',
    'Lumora-global/imported/my_secret.jsonl': '\n',
    '../self-notes.json': '{"google":[{"content":"noted","timestamp":"2026-01-15T12:00:00.000Z"}]}',
  };
  const { memory, basePath, list } = await open(files, { skipMigrations: false });
  // An import opens the same store meanwhile, and must not add the same notes.
  new MemoryManager({ baseMemoryPath: basePath });
  // Opening does not wait for the upgrades, so the list is polled until it fits. The note of
  // January 2026 ends up in the shard of its year, and the file that held nothing but a line end
  // is gone.
  await expect
    .poll(list)
    .toEqual([
      'Kestrelbay/imported/g2.json',
      'Kestrelbay/source/g1.json',
      'Kestrelbay/transcripts/t.jsonl',
      'Lumora/backfilled.json',
      'Lumora/keystones.json',
      'Lumora/self-notes/2026.jsonl',
      'Lumora/source/g1.json',
      'Lumora/source/notes.txt',
      'upgrades.json',
    ]);
  expect(await memory.loadGraphDefinition('g1')).toBe('new');
  // Exactly one "noted", although two managers were opened on the same notes.
  expect((await memory.getMemories()).map(({ content }) => content)).toEqual(['said', 'noted']);
});

test('chats with the assistant that begin alike get files of their own', async () => {
  const say = (id: string, chat: string) => ({
    ...{ id, type: 'lumora_global_conversation', content: id },
    tags: ['source:lumora-global', `conversation:${chat}`, 'title:Hi there'],
  });
  // The name without an ending is the shared file. The other two carry the chat id after the
  // title, which is both where the lines belong and how a separated file is recognized and not
  // read again.
  const [shared, first, second] = ['', '__gc_1_a', '__gc_2_b'].map(
    (end) => `Lumora-global/imported/hi_there${end}.jsonl`,
  ) as [string, string, string];
  // The second was begun before the application ended.
  const files = {
    [shared]: toLines(say('1', 'gc_1_a'), say('2', 'gc_2_b'), say('3', 'gc_1_a')),
    [second]: toLines(say('2', 'gc_2_b'), say('4', 'gc_2_b')),
  };
  const { list, read } = await open(files, { skipMigrations: false });
  // The shared file is missing from the list because its last line has moved out, and it goes when
  // it is empty.
  await expect.poll(list).toEqual([first, second, 'upgrades.json']);
  expect(await read(first)).toBe(toLines(say('1', 'gc_1_a'), say('3', 'gc_1_a')));
  expect(await read(second)).toBe(toLines(say('2', 'gc_2_b'), say('4', 'gc_2_b')));
});

test('what is deleted while a store is brought into the current layout stays deleted', async () => {
  const say = (id: string, chat: string) => ({
    ...{ id, type: 'lumora_global_conversation', content: id },
    tags: ['source:lumora-global', `conversation:${chat}`, 'title:Hi there'],
  });
  // Twenty chats in one shared file mean twenty files to write, which gives the deletion a chance
  // to fall between two of them.
  const chats = Array.from({ length: 20 }, (_, number) => say(`${number}`, `gc_${number}`));
  const files = { 'Lumora-global/imported/hi_there.jsonl': toLines(...chats) };
  const { memory, list } = await open(files, { skipMigrations: false });
  await memory.getMemories();
  // The test does not wait for upgrades.json before it deletes. A line that was copied to its new
  // file but not yet taken out of the old one could otherwise survive in one of them: 20 chats
  // less 3 must be 17 at the end.
  expect(await memory.deleteEntriesBatch(['1', '7', '19'])).toBe(3);
  await expect.poll(list).toContain('upgrades.json');
  expect((await memory.getMemories()).length).toBe(17);
});

test('a chat with the assistant is where its memories say, though the application ended in between', async () => {
  const timestamp = '2026-05-01T10:00:00.000Z';
  const say = (chat: string, ...tags: string[]) => ({
    ...{ id: chat, type: 'lumora_global_conversation', content: chat, timestamp },
    tags: ['source:lumora-global', `conversation:${chat}`, `title:${chat}`, ...tags],
  });
  const chat = JSON.stringify({ messages: [{ role: 'user', content: 'Hi', timestamp }] });
  const folder = 'Lumora/global-chats';
  // Each chat is a case of its own. The memories of gc_1 are deleted, so its file must go to
  // .recovery; those of gc_2 are alive, so its file must come back. No memory tells of gc_3 or
  // gc_4: the one set aside disappears, the other stays.
  const { list } = await open(
    {
      'Lumora-global/imported/a__gc_1.jsonl': toLines(say('gc_1', 'dream:archived', 'dream:reason:deleted')),
      'Lumora-global/imported/b__gc_2.jsonl': toLines(say('gc_2')),
      [`${folder}/gc_1.json`]: chat,
      [`${folder}/.recovery/gc_2.json`]: chat,
      // It was deleted for good.
      [`${folder}/.recovery/gc_3.json`]: chat,
      // Nothing of it was ever remembered.
      [`${folder}/gc_4.json`]: chat,
    },
    { skipMigrations: false },
  );
  // The list also holds the shards and upgrades.json, which say nothing about where the chats lie.
  const listChats = async () => (await list()).filter((path) => path.startsWith(folder));
  await expect
    .poll(listChats)
    .toEqual([`${folder}/.recovery/gc_1.json`, `${folder}/gc_2.json`, `${folder}/gc_4.json`]);
});

test('what the user typed for several models is theirs, and what the assistant sent to them stays hers', async () => {
  // The upgrade looks for the beginning of this line and cuts up to the closing bracket and the
  // two line ends, so the text has to keep that form.
  const line = '[This message was authored by Lumora as orchestrator, not by the user.]\n\n';
  const shard = 'Kestrelbay/conversations/health__health.jsonl';
  // This gives 2400 characters. The turn below keeps the first 1900 of them, more than the 1500
  // from which a memory may be the mere beginning of a typed message, so it matches the longer
  // text on the canvas.
  const long = 'I bake. '.repeat(300);
  // The first 20 characters serve as the id. They differ between the seven turns, which matters
  // because lines are picked for rewriting by id.
  const turn = (text: string, tags = ['actor:lumora-orchestrator']) => ({
    ...{ id: text.slice(0, 20), type: 'conversation', timestamp: '2026-05-01T10:00:00.000Z' },
    content: `User: [2026-05-01 10:00] ${line}${text}\n\nAssistant: Bake a lemon sponge.`,
    tags: ['conversation:health', ...tags],
  });
  const node = (id: string, userMessage: string, source?: string) => ({
    ...{ id, type: 'orchestratorInput', data: { userMessage, source } },
  });
  // The first four messages count as typed by the user, whatever the form of their node id.
  // "Compare these" stands in two nodes, one of which names the assistant as its source, and so it
  // stays hers. A node whose id begins with "mcp-" does not count as typed by the user either.
  const nodes = [
    node('O7zzC1', 'I hate walnuts'),
    node('O7zzC1-copy-1767225600000', 'I hate figs'),
    node('branch_O7zzC1_ab12', 'I hate kiwis'),
    node('Zx81-_', `${long}And cook.`),
    node('Zx81-2', 'Compare these'),
    node('orch-per8kt', 'Compare these', 'lumora-orchestrator'),
    node('mcp-12345678', 'I am an agent'),
  ];
  const turns = [
    turn('I hate walnuts', ['actor:lumora-orchestrator', 'keystone-mined']),
    turn('I hate figs'),
    turn('I hate kiwis', ['actor:unknown-ai']),
    turn(long.slice(0, 1900)),
    turn('Compare these'),
    turn('I am an agent'),
    turn('Its node is gone'),
  ];
  const { memory, read } = await open(
    { [shard]: toLines(...turns), 'Kestrelbay/source/health.json': JSON.stringify({ nodes }) },
    { skipMigrations: false },
  );
  // Seven turns begin with the line that names her. Four are given back, so three such lines
  // remain.
  await expect.poll(async () => (await read(shard)).match(/by Lumora/g)).toHaveLength(3);
  const memories = await memory.getMemories();
  const own = memories.flatMap((entry) => readOwnWords(entry)?.slice(0, 20) ?? []);
  expect(own).toEqual(['I hate walnuts', 'I hate figs', 'I hate kiwis', long.slice(0, 20)]);
  // Besides the author, the tag of a model that had read the turn is gone, so that it can be read
  // again as the user's words.
  expect(memories[0]?.tags).toEqual(['conversation:health']);
  const hers = turns.slice(4);
  // The three turns that stay hers must be unchanged to the last character, tags included.
  expect((await read(shard)).endsWith(toLines(...hers))).toBe(true);
});

test('what the user had deleted of sessions with a coding assistant, their summaries no longer tell', async () => {
  // The hour is put in as it is, so it needs two digits to make a valid time.
  const at = (hour: number) => `2026-03-04T${hour}:00:00.000Z`;
  const session = (sessionId: string, hour: number, words: string[]) => {
    const tags = ['source:claude-code', `session:${sessionId}`];
    const said = words.map((content) => ({
      ...{ id: content, type: 'claude_code_conversation', content, timestamp: at(hour) },
      tags: ['speaker:user', ...tags],
    }));
    // Every summary quotes the same opening at first, also where no stored message says it any
    // more. That quote is what must vanish from the sessions with a deletion.
    const content = `Session: ${sessionId}\n\nOpening: I have kissed him`;
    return [
      {
        id: sessionId,
        type: 'conversation_summary',
        content,
        timestamp: at(hour),
        tags,
        data: { sessionId },
      },
      ...said,
    ];
  };
  // Deletions are noted in seconds while `Date.parse` gives milliseconds, hence the division.
  const deleted = (hour: number) => ({
    digest: 'a',
    second: Date.parse(at(hour)) / 1000,
    tags: ['source:claude-code'],
  });
  // The sessions have no duration, so each spans one minute from its start. Deletions at 10 and 12
  // o'clock hit the first two. "gone" has no message left and loses its summary, "in part" is
  // retold from the question that remains, and "whole", at 14 o'clock, is not touched.
  const { memory } = await open(
    {
      'Claude Code/imported/a.jsonl': toLines(
        ...session('gone', 10, []),
        ...session('in part', 12, ['When is high water?']),
        ...session('whole', 14, ['I have kissed him']),
      ),
      'deleted-imports.json': JSON.stringify([deleted(10), deleted(12)]),
    },
    { skipMigrations: false },
  );
  const read = async () =>
    (await memory.getMemories())
      .filter(({ type }) => type === 'conversation_summary')
      .map(({ content }) => content);
  await expect
    .poll(read)
    .toEqual([
      'Session: in part\n\nOpening: When is high water?',
      'Session: whole\n\nOpening: I have kissed him',
    ]);
});

test('of a document that was added twice one text stays, and so does one that the list of another computer lacks', async () => {
  const library = 'ingested-documents';
  // The text defaults to the name, so documents of one name are copies of each other unless a
  // third argument says otherwise.
  const text = (day: string, sourceName: string, fullText = sourceName) =>
    JSON.stringify({
      metadata: { sourceName, ingestedAt: `2026-05-0${day}T10:00:00.000Z` },
      content: { fullText },
    });
  // Only Boat-1 meets all conditions for removal: it is not listed, and a listed document has its
  // name, the same text and a later date. Boat-3 is newer than the listed Boat-2, Boat-5 has
  // another text, and Car-6 has no listed namesake.
  const files = {
    [`${library}/documents_index.json`]: JSON.stringify({
      // The second came from a Mac, with a backup that writes "ö" in another form than the list.
      documents: [
        { safeFilename: 'Boat-2', sourceName: 'Boat' },
        { safeFilename: 'Fo\u0308hn-4', sourceName: 'Föhn' },
      ],
    }),
    [`${library}/Boat-1.json`]: text('1', 'Boat'),
    [`${library}/Boat-2.json`]: text('2', 'Boat'),
    [`${library}/F\u00f6hn-4.json`]: text('1', 'Föhn'),
    // It is just being added.
    [`${library}/Boat-3.json`]: text('3', 'Boat'),
    [`${library}/Boat-5.json`]: text('1', 'Boat', 'A boat of the same name'),
    [`${library}/Car-6.json`]: text('1', 'Car'),
  };
  const { basePath, list } = await open(files);
  await removeLostCopies(basePath);
  expect(await list()).toEqual(
    Object.keys(files)
      .filter((path) => !path.includes('Boat-1'))
      .sort(),
  );
});

test('what was deleted before stays so in a profile that is made of a backup', async () => {
  const tags = ['source:claude', 'conversation:c5', 'dream:archived'];
  const said = { type: 'claude_conversation', timestamp: '2026-05-01T10:00:00.000Z', content: 'My diary' };
  // Both memories are archived, but just the first one by the user. The second was put away for
  // being too short, and must not be remembered as a deletion.
  const files = {
    'Claude/imported/diary.jsonl': toLines(
      { ...said, id: '1', tags: [...tags, 'dream:reason:deleted'] },
      { ...said, id: '2', tags: [...tags, 'dream:reason:too_short'], content: 'Yes' },
    ),
  };
  const { memory } = await open(files, { skipMigrations: false });
  await expect.poll(() => memory.readDeletedImports()).toMatchObject([{ id: '1' }]);
  const isDeleted = createDeletedFilter(await memory.readDeletedImports());
  // The message is asked about without an id and without the tag for the reason, as another import
  // might bring it, and must still be recognized.
  expect(isDeleted({ ...said, tags })).toBe(true);
});

test('of a turn that was deleted as a whole, no message is left for backups', async () => {
  const shard = 'Kestrelbay/conversations/sea__sea.jsonl';
  const said = { timestamp: '2026-05-01T10:00:00.000Z', tags: ['source:kestrelbay', 'conversation:sea'] };
  const gone = ['dream:archived', 'dream:reason:deleted'];
  // The turn carries the marks of a deletion, while message 2 repeats its question under an id of
  // its own and without a mark. Message 3 belongs to no deleted turn and shows that the rest of
  // the conversation is kept.
  const { read } = await open(
    {
      [shard]: toLines(
        {
          ...said,
          id: '1',
          type: 'conversation',
          content: 'User: Why?\n\nAssistant: So.',
          tags: [...said.tags, ...gone],
        },
        { ...said, id: '2', type: 'chat', content: 'Why?', tags: [...said.tags, 'speaker:user'] },
        { ...said, id: '3', type: 'chat', content: 'Where?', tags: [...said.tags, 'speaker:user'] },
      ),
    },
    { skipMigrations: false },
  );
  // Deleted lines may still lie in the shard, so the check looks at what remains once they are
  // filtered out.
  const readLeft = async () => withoutDeletedLines(Buffer.from(await read(shard))).toString();
  await expect.poll(readLeft).not.toContain('Why?');
  expect(await readLeft()).toContain('Where?');
});

test('notes of the working files become memories once, also when those were deleted', async () => {
  const { memory, basePath, read, write } = await open();
  const { backfillSelfNotesToShards, backfillReflectionsToShards } = createNoteBackfills({
    core: openStoreCore(basePath),
    addMemory: (entry) => memory.addMemory(entry),
  });
  const timestamp = '2026-01-01T00:00:00.000Z';
  // The key "google" becomes the genus of its notes. Spaces around a text are cut off, so the last
  // note is empty and makes no memory, while one without a timestamp still does.
  const selfNotes = {
    google: [
      { content: ' dated ', timestamp, authorModel: 'm', sourceGenera: ['openai', 'google'] },
      { content: 'undated' },
      { content: ' ' },
    ],
  };
  const asides = [
    { aside: 'margin', timestamp, genus: 'xai', nodeId: 'n', includeLayer1: true },
    { content: 'kept by its route', timestamp },
  ];
  await write('../self-notes.json', JSON.stringify(selfNotes));
  await write('../side-quest-asides.json', JSON.stringify(asides));
  // This aside already became a memory by another way and was then deleted. The backfill has to
  // notice that and not bring it back.
  const kept = await memory.addMemory({ type: 'reflection', content: 'kept by its route', timestamp });
  await memory.deleteEntriesBatch([kept.id]);

  const backfillBoth = async () => {
    await backfillSelfNotesToShards();
    await backfillReflectionsToShards();
    return memory.getMemories();
  };
  const stored = await backfillBoth();
  // The first two tags are left out of the comparison. The rest shows which field each tag comes
  // from.
  expect(stored.map(({ content, tags }) => [content, tags?.slice(2)])).toEqual([
    ['margin', ['genus:xai', 'node:n', 'layer1:included']],
    ['dated', ['genus:google', 'model:m', 'source-genus:openai', 'source-genus:google']],
    ['undated', ['genus:google']],
  ]);
  expect(await backfillBoth()).toHaveLength(3);
  // As after a crash between the last record and the ledger.
  const ledger = await read('Lumora/backfilled.json');
  // With the ledger empty, the stored memories themselves must keep the notes from being added
  // again. The asides are emptied too, so this step is about the self-notes.
  await write('Lumora/backfilled.json', '[]');
  await write('../side-quest-asides.json', '[]');
  expect(await backfillBoth()).toHaveLength(3);
  // Now the reverse: the ledger is back and the memories are deleted. Their notes are still in the
  // working file, but must not return.
  await write('Lumora/backfilled.json', ledger);
  await memory.deleteEntriesBatch(stored.map(({ id }) => id));
  expect(await backfillBoth()).toEqual([]);
});

const folder = 'Kestrelbay/conversations';
/**
 * An undefined id is left out of the JSON, and the merge then tells such records apart by their
 * timestamp, speaker and content. The timestamps are single digits because they are merely sorted
 * as text.
 */
const record = (id: string | undefined, timestamp: string, content: string) => ({
  id,
  timestamp,
  type: 'a',
  content,
});

test('the files of one conversation become one, with every line that is not a repetition', async () => {
  const long = 'x'.repeat(100);
  // The endings AB12cd34 and ab12cd34 make one group, since letter case is ignored there, and the
  // lowercase name before the ending makes the first file the target. In the ffff group neither
  // name is canonical, so both files stay.
  const { basePath, list, read } = await open({
    [`${folder}/time_with_lumora__AB12cd34.jsonl`]: toLines(record('1', '3', 'a'), record('2', '1', 'b')),
    [`${folder}/Time-with-Lumora__ab12cd34.jsonl`]: toLines(
      record('2', '1', 'b'),
      '{"torn',
      record(undefined, '2', `${long}1`),
      record(undefined, '2', `${long}2`),
    ),
    [`${folder}/Chat__ffff.jsonl`]: '',
    [`${folder}/Chat 2__FFFF.jsonl`]: '',
  });
  await dedupeConversationFiles(basePath);
  const merged = `${folder}/time_with_lumora__AB12cd34.jsonl`;
  expect(await list()).toEqual([`${folder}/Chat 2__FFFF.jsonl`, `${folder}/Chat__ffff.jsonl`, merged]);
  // Six lines become five, as record 2 was in both files. The torn line has no timestamp and comes
  // first. The two long texts share timestamp and first 100 characters, so comparing anything less
  // than the whole content would lose one.
  expect(await read(merged)).toBe(
    toLines(
      '{"torn',
      record('2', '1', 'b'),
      record(undefined, '2', `${long}1`),
      record(undefined, '2', `${long}2`),
      record('1', '3', 'a'),
    ),
  );
});

test('lines that only look alike stay both, to the last byte, and links are left alone', async () => {
  // The names differ in letter case alone, so this needs a file system that tells them apart. The
  // link points to a file of its own group, which the merge deletes.
  const [canonical, other, link] = ['talk', 'Talk', 'TALK'].map((name) => `${folder}/${name}__ab12.jsonl`);
  const yes = (speaker: string) => ({ ...record(undefined, '1', 'yes'), tags: [`speaker:${speaker}`] });
  const { basePath, list, write } = await open({
    [canonical!]: toLines(yes('user'), record('1', '2', 'a')),
    [other!]: toLines(yes('assistant'), record('1', '2', 'b')),
  });
  // The single byte for "é" is not valid UTF-8. Reading and writing the line as text would replace
  // it, so the merge must carry the bytes over.
  const latin = Buffer.from('{"content": "Caf\xe9"}\n', 'latin1');
  await appendFile(join(basePath, canonical!), latin);
  await symlink(join(basePath, other!), join(basePath, link!));
  await dedupeConversationFiles(basePath);
  expect(await list()).toEqual([canonical]);
  const merged = await readFile(join(basePath, canonical!));
  // Bytes are compared, not text, for the damaged byte would be lost in decoding. The line without
  // a timestamp comes first, and lines with equal timestamps keep the order in which the files
  // were read, the canonical one first.
  expect(
    merged.equals(
      Buffer.concat([
        latin,
        Buffer.from(toLines(yes('user'), yes('assistant'), record('1', '2', 'a'), record('1', '2', 'b'))),
      ]),
    ),
  ).toBe(true);
  // A conversation behind a link has lost nothing either.
  await write('elsewhere/Talk.jsonl', toLines(record('2', '3', 'c')));
  // Links do not count as members of a group, so the canonical file is alone in it and no merge
  // begins. The list leaves links out.
  await symlink(join(basePath, 'elsewhere/Talk.jsonl'), join(basePath, other!));
  await dedupeConversationFiles(basePath);
  expect(await list()).toEqual([canonical, 'elsewhere/Talk.jsonl']);
});

test('a conversation whose lines were all deleted keeps the mark of that', async () => {
  // Both names are canonical, and former_name is taken because it sorts first. No file has a line
  // to merge, so the first content that is not empty, the single line end, is written instead of
  // nothing.
  const { basePath, list, read } = await open({
    [`${folder}/talk__ab12.jsonl`]: '',
    [`${folder}/former_name__ab12.jsonl`]: '\n',
  });
  await dedupeConversationFiles(basePath);
  expect(await Promise.all((await list()).map(read))).toEqual(['\n']);
});

test('conversations whose ids only begin alike stay apart', async () => {
  // Both names end in the same eight characters of an id, so they form one group with a canonical
  // name. The conversation tags differ, and two conversations in one group end the merge before
  // anything is written.
  const files = Object.fromEntries(
    ['gardening-in-may', 'gardening-tools'].map((graphId) => [
      `${folder}/${graphId.replaceAll('-', '_')}__gardenin.jsonl`,
      toLines({ ...record(graphId, '1', 'a'), tags: [`conversation:${graphId}`] }),
    ]),
  );
  const { basePath, list } = await open(files);
  await dedupeConversationFiles(basePath);
  expect(await list()).toEqual(Object.keys(files));
});

test('a conversation file that cannot be read stops the merge before anything is lost', async () => {
  const canonical = `${folder}/talk__ab12.jsonl`;
  const { basePath, list, read } = await open({
    [canonical]: toLines(record('1', '1', 'a')),
    [`${folder}/TALK__ab12.jsonl`]: toLines(record('2', '1', 'b')),
  });
  // A folder under the name of a conversation file joins the group, but reading it fails. As all
  // files are read before the first write, the canonical file must keep its one line and the other
  // copy must still be there.
  await mkdir(join(basePath, folder, 'Talk__ab12.jsonl'));
  await dedupeConversationFiles(basePath);
  expect(await list()).toEqual([`${folder}/TALK__ab12.jsonl`, canonical]);
  expect(await read(canonical)).toBe(toLines(record('1', '1', 'a')));
});
