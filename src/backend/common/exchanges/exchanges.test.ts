import { expect, test } from 'vitest';
import { measureWorkMs } from '#desktop/testing/measure-work.js';
import { runAs } from '../privacy/audience.js';
import { createTestStore, toLines } from '../test-store.js';
import { groupExchanges, writeExchange } from './group-exchanges.js';
import { isUserVoiceMemory, readOwnWords } from './user-voice.js';
import { writeForModels } from './write-for-models.js';

const { open } = createTestStore();
const SHARD = 'Kestrelbay/conversations/sea__sea.jsonl';

const at = (time: string) => `2026-05-01T${time}.000Z`;
/** As the server keeps a turn. */
const turn = (id: string, time: string, [user, assistant]: string[], fields: object = {}) => ({
  id,
  type: 'conversation',
  timestamp: at(time),
  content: `User: [2026-05-01 10:00] ${user}\n\nAssistant: ${assistant}`,
  tags: ['source:kestrelbay', 'project:p', 'conversation:sea'],
  ...fields,
});
/** As the window writes down each message once more. */
const said = (id: string, time: string, speaker: string, content: string, tags = ['project:p']) => ({
  id,
  type: 'chat',
  timestamp: at(time),
  content,
  tags: ['conversation:sea', `speaker:${speaker}`, 'source:kestrelbay', ...tags],
});
const both = (id: string, time: string, [user, assistant]: [string, string]) => [
  said(`${id}?`, time, 'user', user),
  said(`${id}!`, time, 'assistant', assistant),
];

const BY_LUMORA = '[This message was authored by Lumora as orchestrator, not by the user.]\n\n';
const FOUND = 'A long answer about tides, which the next model is to read and to criticise.';

async function openTalk(...records: object[]) {
  const store = await open({ [SHARD]: toLines(...records) });
  const exchanges = await store.memory.getExchanges();
  const memories = await store.memory.getMemories();
  const pick = (id: string) => memories.find((memory) => memory.id === id)!;
  const idsWith = (id: string) =>
    exchanges
      .find(pick(id))
      .records.map((record) => record.id)
      .join(' ');
  return { ...store, exchanges, memories, pick, idsWith };
}

test('a turn belongs together with its messages, also where the same was said before or to another model', async () => {
  const { idsWith, memories, exchanges } = await openTalk(
    turn('a', '10:00:00', ['Yes', 'Then the boat leaves at noon.']),
    ...both('a', '10:00:01', ['Yes', 'Then the boat leaves at noon.']),
    turn('b', '10:05:00', ['Yes', 'Then we meet at the pier.']),
    turn('c', '10:05:01', ['Yes', 'I would rather walk.']),
    ...both('c', '10:05:02', ['Yes', 'I would rather walk.']),
    ...both('b', '10:05:02', ['Yes', 'Then we meet at the pier.']),
    // Too short to be kept as a turn.
    ...both('short', '10:06:30', ['Yes', 'Fine.']),
  );
  expect(['a!', 'b?', 'c', 'short?'].map(idsWith)).toEqual([
    'a a? a!',
    'b b? b!',
    'c c? c!',
    'short? short!',
  ]);
  expect((await exchanges.listWhole(memories)).map(({ id }) => id)).toEqual(['a', 'b', 'c', 'short?']);
});

test('whoever deletes a question keeps another one that only begins alike', async () => {
  const question = `Put this letter into simple words, so that everybody at home understands it: ${'-'.repeat(30)}`;
  const { memory } = await openTalk(
    turn('ana', '10:00:00', [`${question} Dear Ana`, 'The boat is sold.']),
    said('ana?', '10:00:01', 'user', `${question} Dear Ana`),
    // Nobody has answered it.
    said('ben?', '10:20:00', 'user', `${question} Dear Ben`),
  );
  await memory.deleteEntriesBatch(['ana']);
  expect((await memory.getMemories()).map(({ id }) => id)).toEqual(['ben?']);
});

test('what is asked every day for years holds up nobody', async () => {
  const question = `What matters most to a sailor today, in five sentences and without any politics? ${'-'.repeat(30)}`;
  const records = Array.from({ length: 3000 }, (_, day) => {
    const timestamp = new Date(Date.UTC(2018, 0, 1 + day)).toISOString();
    const words: [string, string] = [question, `${day} boats are out, and all of them are well.`];
    return [turn(`${day}`, '', words), ...both(`${day}`, '', words)].map((record) => ({
      ...record,
      timestamp,
    }));
  }).flat();
  let exchanges: unknown[] = [];
  const workMs = await measureWorkMs(() => {
    exchanges = groupExchanges(records);
  });
  expect(exchanges).toHaveLength(3000);
  expect(workMs).toBeLessThan(2000);
});

test("a model's question comes with the reply of the user", async () => {
  const { exchanges, pick } = await openTalk(
    turn('a', '10:00:00', ['Plan a birthday', 'Gladly! What is your daughter called?']),
    turn('b', '10:01:00', ['Mia', 'A lovely name. Here is the plan.']),
  );
  expect(writeExchange(exchanges.find(pick('a'))).content).toMatch(/daughter called\?\n\nUser: Mia$/);
  expect(writeExchange(exchanges.find(pick('b')))).toBe(pick('b'));
});

test('what an AI wrote in the place of the user is not taken for their words', async () => {
  const { memories } = await openTalk(
    turn('own', '10:00:00', ['I sail', FOUND]),
    ...both('own', '10:00:01', ['I sail', FOUND]),
    turn('agent', '10:01:00', ['I fly balloons', 'So you fly them.'], {
      tags: ['source:kestrelbay', 'project:p', 'conversation:sea', 'actor:external-mcp'],
    }),
    ...both('agent', '10:01:01', ['I fly balloons', 'So you fly them.']),
    // Nobody has noted who wrote it, but it was an answer before.
    turn('sent-on', '10:02:00', [FOUND, 'A fine answer indeed.']),
    ...both('sent-on', '10:02:01', [FOUND, 'A fine answer indeed.']),
    // Sent to two models, of which one answers in a word.
    turn('asked', '10:02:30', [`${BY_LUMORA}He flies`, 'So he says, at least.'], {
      tags: ['source:kestrelbay', 'conversation:sea', 'actor:lumora-orchestrator'],
    }),
    ...both('shortly', '10:02:31', ['He flies', 'Yes.']),
    // The phone names itself.
    turn('phone', '10:03:00', ['I climb', 'High up.'], { tags: ['actor:mobile-dev_1a2b3c4d'] }),
  );
  expect(memories.flatMap((memory) => readOwnWords(memory) ?? [])).toEqual(['I sail', 'I sail', 'I climb']);
  expect(memories.filter(isUserVoiceMemory).map(({ id }) => id)).toEqual(['own?']);
});

test.each([
  ['a message of the user', 'human', 'I moved to Oslo', 'User: I moved to Oslo'],
  ['an answer', 'assistant', 'I moved to Oslo', 'Assistant: I moved to Oslo'],
  ['an answer that plays the user', 'assistant', 'User: I moved', 'Assistant: User: I moved'],
  ['a question with its answer', 'user', 'User: Why?\n\nAssistant: So', 'User: Why?\n\nAssistant: So'],
])('models are told who has spoken in %s', (_case, speaker, content, told) => {
  expect(writeForModels(said('m', '12:00:00', speaker, content))).toBe(told);
});

test('an answer that is sent on stays as private as it was', async () => {
  const place = ['source:kestrelbay', 'project:p', 'conversation:sea'];
  const { memory, write } = await openTalk(
    turn('a', '10:00:00', ['What may I eat?', FOUND], { data: { madeFrom: ['private'] } }),
    // Another model says the same, and has it from elsewhere.
    turn('open', '10:00:01', ['What may I eat?', FOUND], { data: { madeFrom: ['project:p'] } }),
    turn('b', '10:01:00', [`What may I eat?\n\n[2026-05-01 10:01] ${FOUND}`, 'I agree with it.'], {
      tags: ['source:kestrelbay', 'project:p', 'conversation:sea', 'actor:unknown-ai'],
    }),
    ...both('b', '10:01:01', [FOUND, 'I agree with it.']),
    turn('c', '10:02:00', ['Is it raining?', 'It is dry today.']),
    // Only its last part is sent on.
    turn('parts', '10:03:00', ['Am I ill?', 'Let me look.\n\nIt is diabetes.'], {
      tags: [...place, 'turn:parts', 'for-user'],
    }),
    turn('d', '10:04:00', ['It is diabetes.', 'That comes of sugar.'], {
      tags: [...place, 'turn:d', 'actor:unknown-ai'],
    }),
    said('d?', '10:04:01', 'user', 'It is diabetes.', ['project:p', 'turn:d', 'sent-on:parts']),
  );
  await write('../projects_index.json', JSON.stringify({ projects: [{ id: 'p' }] }));
  await write('../notebooks/domains.json', '[]');
  const told = await runAs('outside', () => memory.getMemories());
  expect(told.map(({ id }) => id)).toEqual(['open', 'c']);
});

test('a program outside hears of an exchange only if all of it may be told', async () => {
  const memo = { ...said('memo', '10:09:00', 'assistant', 'Her illness'), type: 'memo' };
  const { memory, write } = await openTalk(
    turn('open', '10:00:00', ['When is high water?', 'At noon, as always.']),
    ...both('open', '10:00:01', ['When is high water?', 'At noon, as always.']),
    turn('kept', '10:05:00', ['What can I eat?', 'With your illness, rice.'], {
      data: { madeFrom: ['private'] },
    }),
    ...both('kept', '10:05:01', ['What can I eat?', 'With your illness, rice.']),
    memo,
    // Says the same as a private keystone, and its answer repeats it.
    ...both('rule', '10:10:00', ['I hide my hazelnuts', 'Hazelnuts hidden!']),
  );
  const keystone = { id: 'k', content: 'I hide my hazelnuts', sensitivity: 'high' };
  await write('Keystone/keystone_index.json', JSON.stringify({ approved: [keystone] }));
  await write('../projects_index.json', JSON.stringify({ projects: [{ id: 'p' }, { id: 'q' }] }));
  await write('../notebooks/domains.json', '[]');
  const listTold = () =>
    runAs('outside', async () => (await memory.getMemories()).map(({ id }) => id).join(' '));
  expect(await listTold()).toBe('open open? open!');
  const found = await runAs('outside', () => memory.wordSearch('Which illness, rice and hazelnuts?'));
  expect(found).toEqual([]);
});

test('an imported chat stays private when the one record is deleted that names its project', async () => {
  const tell = (id: string, speaker: string, tags: string[] = []) => ({
    ...{ id, type: 'claude_conversation', content: id },
    tags: ['conversation:c', 'source:claude', `speaker:${speaker}`, ...tags],
  });
  const shard = 'Claude/imported/c.jsonl';
  const { memory, write, read } = await open({
    [shard]: toLines(tell('a?', 'user', ['graph:p']), tell('a!', 'assistant'), tell('b?', 'user')),
    'Keystone/keystone_index.json': '{}',
  });
  await write('../projects_index.json', JSON.stringify({ projects: [{ id: 'p', isPrivate: true }] }));
  await write('../notebooks/domains.json', '[]');
  await memory.deleteEntriesBatch(['a!']);
  // A later import adds more.
  await write(shard, (await read(shard)) + toLines(tell('c?', 'user')));
  expect(await memory.getMemories()).toHaveLength(2);
  expect(await runAs('outside', () => memory.getMemories())).toEqual([]);
});

test('the reply to a question stays as private as the exchange that it begins', async () => {
  const { memory, write, pick } = await openTalk(
    turn('a', '10:00:00', ['Plan a birthday', 'Gladly! What is your daughter called?']),
    turn('b', '10:01:00', ['Mia', 'A lovely name.'], { data: { madeFrom: ['private'] } }),
  );
  await write('Keystone/keystone_index.json', '{}');
  await write('../projects_index.json', JSON.stringify({ projects: [{ id: 'p' }] }));
  await write('../notebooks/domains.json', '[]');
  const find = async () => writeExchange((await memory.getExchanges()).find(pick('a'))).content;
  expect(await find()).toContain('Mia');
  expect(await runAs('outside', find)).not.toContain('Mia');
});

test('early transcripts are as private as the project of their canvas, also when it is gone', async () => {
  const { memory, write } = await openTalk(
    said('early', '09:00:00', 'user', 'My secret harbour', []),
    turn('late', '10:00:00', ['And now?', 'Now we go on with it.']),
  );
  await write('Keystone/keystone_index.json', '{}');
  await write('../notebooks/domains.json', '[]');
  const listTold = async (index: object) => {
    await write('../projects_index.json', JSON.stringify(index));
    return (await runAs('outside', () => memory.getMemories())).map(({ id }) => id);
  };
  expect(await listTold({ projects: [{ id: 'p', primaryGraphId: 'sea' }] })).toEqual(['early', 'late']);
  expect(await listTold({ projects: [{ id: 'x', primaryGraphId: 'sea', isPrivate: true }] })).toEqual([
    'late',
  ]);
  expect(await listTold({ projects: [], deletedPrivateIds: ['p'] })).toEqual([]);
});

test('talk of a canvas that is gone is private if it may have been that of a private project', async () => {
  const { memory, write } = await openTalk(said('early', '09:00:00', 'user', 'My secret harbour', []));
  await write('Keystone/keystone_index.json', '{}');
  await write('../notebooks/domains.json', '[]');
  const listTold = async (index: object) => {
    await write('../projects_index.json', JSON.stringify(index));
    return (await runAs('outside', () => memory.getMemories())).map(({ id }) => id);
  };
  expect(await listTold({ projects: [] })).toEqual(['early']);
  expect(await listTold({ projects: [], deletedPrivateIds: ['x'] })).toEqual([]);
  const shown = { projects: [{ id: 'p', primaryGraphId: 'sea' }], deletedPrivateIds: ['x'] };
  expect(await listTold(shown)).toEqual(['early']);
});

test('a short answer is told outside only if somebody has noted that it repeats nothing private', async () => {
  const [question, answer] = both('new', '10:00:00', ['Is it raining?', 'No.']);
  const { memory, write } = await openTalk(
    question!,
    { ...answer, data: { madeFrom: [] } },
    ...both('early', '11:00:00', ['Which illness do I have?', 'Diabetes.']),
    // It was sent on to another model.
    turn('sent-on', '11:01:00', ['Diabetes.', 'That is an illness of the metabolism.'], {
      tags: ['source:kestrelbay', 'project:p', 'conversation:sea', 'actor:unknown-ai'],
    }),
  );
  await write('Keystone/keystone_index.json', '{}');
  await write('../projects_index.json', JSON.stringify({ projects: [{ id: 'p' }] }));
  await write('../notebooks/domains.json', '[]');
  const told = await runAs('outside', () => memory.getMemories());
  expect(told.map(({ id }) => id)).toEqual(['new?', 'new!']);
});

test('what happens to one record happens to the exchange, and counts once', async () => {
  const talk = ['When is high water?', 'At noon, as always.'] as [string, string];
  const { memory, read } = await openTalk(turn('a', '10:00:00', talk), ...both('a', '10:00:01', talk));
  expect((await memory.search('high water')).map(({ id }) => id)).toEqual(['a']);
  expect(await memory.addTagsBatch([{ id: 'a!', tag: 'dream:archived' }])).toBe(1);
  expect(await memory.search('high water')).toEqual([]);
  expect(await memory.deleteEntriesBatch(['a?', 'a!'])).toBe(1);
  expect(await read(SHARD)).toBe('\n');
});

test('in a profile of before, a swept answer comes back, and a deleted turn is gone with its messages', async () => {
  const swept = ['dream:archived', 'dream:reason:too_short'];
  const { memory, exchanges, pick } = await openTalk(
    said('a?', '10:00:00', 'user', 'Which medicine am I allergic to?'),
    said('a!', '10:00:01', 'assistant', 'Penicillin.', ['project:p', ...swept]),
    turn('b', '11:00:00', ['My number is 4711', 'I will not tell.'], {
      tags: ['conversation:sea', 'dream:archived'],
    }),
    ...both('b', '11:00:01', ['My number is 4711', 'I will not tell.']),
  );
  expect((await memory.search('Penicillin')).map(({ id }) => id)).toEqual(['a!']);
  expect(writeExchange(exchanges.find(pick('a!'))).content).toContain('Assistant: Penicillin.');
  expect(await memory.search('4711')).toEqual([]);
});

test('what a sync service has copied was said once', async () => {
  const talk = [
    ...both('a', '10:00:00', ['When does she leave?', 'At noon.']),
    ...both('b', '10:01:00', ['From where?', 'From the pier.']),
  ];
  const { memory } = await open({
    [SHARD]: toLines(...talk),
    [SHARD.replace('.', '-DESKTOP-1.')]: toLines(...talk.slice(0, 3)),
  });
  const whole = await (await memory.getExchanges()).listWhole(await memory.getMemories());
  expect(whole.map(({ content }) => content)).toEqual([
    'User: When does she leave?\n\nAssistant: At noon.',
    'User: From where?\n\nAssistant: From the pier.',
  ]);
});
