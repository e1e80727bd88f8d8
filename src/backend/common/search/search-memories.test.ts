import { expect, test } from 'vitest';
import { createTestStore, toLines } from '../test-store.js';
import { embedTopics, topicVector } from '../vectors/test-embedder.js';
import { matchesFilters } from './search-filters.js';

const { open } = createTestStore();
const timestamp = '2020-01-01T00:00:00.000Z';
const entry = (id: string, content: string, more = {}) => ({ id, type: 'chat', content, timestamp, ...more });
const row = (id: string, text: string) => ({ id, chunk: 0, vector: topicVector(text) });
const edge = (fromId: string, toId: string) =>
  entry(`${fromId}-${toId}`, JSON.stringify({ fromId, toId }), { type: 'related_edge' });
const ids = (found: { id: string }[]) => found.map(({ id }) => id);

async function openStore(records: object[], vectors: object[] = []) {
  const files = { 'a.jsonl': toLines(...records), 'vectors/embeddings.jsonl': toLines(...vectors) };
  return (await open(files, { embeddingProviderFactory: embedTopics })).memory;
}

test('vector search ranks each memory by its best part and passes over what is gone', async () => {
  const records = [
    entry('both', 'x'),
    entry('train', 'x'),
    entry('archived', 'x', { tags: ['dream:archived'] }),
  ];
  const vectors = [
    row('train', 'tea train'),
    row('both', 'train'),
    row('both', 'tea'),
    row('archived', 'tea'),
    row('deleted', 'tea'),
    row('nb_7', 'tea tea train'),
    row('nb_broken', 'tea'),
    row('unlike', 'garden'),
  ];
  const memory = await openStore(records, vectors);
  memory.setNotebookResolver(async (pageId) => {
    if (pageId === 'broken') throw new Error('unreadable');
    return { id: `nb_${pageId}`, type: 'notebook_page', content: 'page' };
  });
  const found = await memory.vectorSearch('tea');
  expect(ids(found)).toEqual(['both', 'nb_7', 'train']);
  expect(found[0]!.__score).toBeCloseTo(1);
  expect(found[2]!.__score).toBeCloseTo(Math.SQRT1_2);
  expect(ids(await memory.vectorSearch('tea', 2))).toEqual(['both']);
  expect(await memory.vectorSearch('tea', {} as number)).toEqual([]);
  expect(await memory.vectorSearch('nothing known')).toEqual([]);
});

test('a portrait that the user has corrected is found by the user alone', async () => {
  const portrait = (id: string, text: string, month: string, ...tags: string[]) =>
    entry(id, text, { type: 'identity_profile', timestamp: `2026-${month}-01T00:00:00.000Z`, tags });
  const memory = await openStore(
    [
      portrait('corrected', 'Noor was never married', '03'),
      portrait('wrong', 'Noor was married to Willem', '02', 'ai_generated'),
      portrait('reset', 'Noor is married', '04', 'dream:archived'),
    ],
    [row('wrong', 'tea')],
  );
  for (const found of [
    await memory.wordSearch('Was Noor married?'),
    await memory.substringSearch('married'),
    await memory.hybridSearch('married'),
  ])
    expect(ids(found)).toEqual(['corrected']);
  expect(await memory.vectorSearch('tea')).toEqual([]);
  expect(ids(await memory.wordSearch('Willem', { withEarlierPortraits: true }))).toEqual(['wrong']);
});

test('text search answers in the order of the store, without what is archived', async () => {
  const memory = await openStore([
    entry('1', 'Green TEA'),
    entry('2', 'teapot', { tags: ['dream:archived'] }),
    entry('3', 'coffee'),
    entry('4', 'tea', { type: 'memo' }),
  ]);
  expect(ids(await memory.search('Tea'))).toEqual(['1', '4']);
  expect(ids(await memory.search('', { max: 2 }))).toEqual(['1', '3']);
  expect(ids(await memory.search('tea', { type: 'memo' }))).toEqual(['4']);
  expect(await memory.substringSearch('tea', { max: 0 })).toEqual([]);
});

test('a year is found also where it has the mark of a footnote', async () => {
  const memory = await openStore([entry('1', 'Lost in 1627³ at sea'), entry('2', 'Lost in 16273')]);
  for (const question of ['What was lost in 1627?', 'in 1627³'])
    expect(ids(await memory.wordSearch(question))).toContain('1');
  expect(ids(await memory.search('1627³'))).toEqual(['1']);
  expect(ids(await memory.wordSearch('1627'))).toEqual(['1']);
});

test.each([
  ['soren wohnt', 'Søren wohnt in der Gartenstraße'],
  ['strasse', 'Søren wohnt in der Gartenstraße'],
  ['schlossgarten', 'im Schloßgarten'],
  ['lodz', 'a train to Łódź'],
  ['ديوان', 'از دیوان حافظ'],
  ['کتابهای', 'کتاب‌های تازه'],
  ['090-1234', '電話は０９０－１２３４です'],
  ['2027年', '２０２７年の予定'],
  ['ABC商事', 'ＡＢＣ商事に電話'],
  ['コーヒー', 'ｺｰﾋｰとﾊﾟﾝ'],
  ['パン', 'ｺｰﾋｰとﾊﾟﾝ'],
  ['データ', 'データベース'.normalize('NFD')],
  ['한국어', '한국어 수업'.normalize('NFD')],
  ['أحمد', 'اِلْتَقَيْتُ بِأَحْمَد فِي الْمَكْتَبَة'],
  ['المكتبة', 'اِلْتَقَيْتُ بِأَحْمَد فِي الْمَكْتَبَة'],
])('%j is found as others write it', async (typed, content) => {
  const memory = await openStore([entry('1', content), entry('2', 'coffee')]);
  expect(ids(await memory.hybridSearch(typed))).toEqual(['1']);
  expect(ids(await memory.search(typed))).toEqual(['1']);
});

test('hybrid search joins both searches, and a memory found by both comes once', async () => {
  const memory = await openStore(
    [entry('meaning', 'a warm drink'), entry('both', 'tea time'), entry('text', 'steam')],
    [row('meaning', 'tea'), row('both', 'tea')],
  );
  const found = await memory.hybridSearch('tea');
  expect(found.map(({ id, __score }) => [id, __score])).toEqual([
    ['meaning', 1],
    ['both', undefined],
    ['text', undefined],
  ]);
  expect(await memory.hybridSearch('tea', { max: -3 })).toHaveLength(1);
  expect(await memory.hybridSearch('tea', { max: Number.NaN })).toEqual([]);
});

test('a filter costs no place among those that are alike', async () => {
  const others = Array.from({ length: 40 }, (_, number) => entry(`${number}`, 'a warm drink'));
  const note = entry('note', 'something hot', { type: 'self_note' });
  const vectors = [...others.map(({ id }) => row(id, 'tea')), row('note', 'tea tea train')];
  const memory = await openStore([...others, note], vectors);
  expect(ids(await memory.hybridSearch('tea', { type: 'self_note', max: 3 }))).toEqual(['note']);
});

test('a question finds what shares its words, though nothing has a vector', async () => {
  const memory = await openStore([
    entry('told', 'I get SEASICK easily.', { tags: ['speaker:user'] }),
    entry('later', 'Is there something against seasickness?'),
    entry('other', 'What did I tell you about the train?'),
    entry('archived', 'seasick', { tags: ['dream:archived'] }),
  ]);
  const found = await memory.wordSearch('What did I tell you about being seasick?');
  expect(found.map(({ id, __score }) => [id, __score])).toEqual([
    ['told', 1],
    ['later', 1],
  ]);
  expect(ids(await memory.wordSearch('Hilft Ingwer gegen Seasickness?', { max: 1 }))).toEqual(['told']);
  expect(await memory.wordSearch('What about that?')).toEqual([]);
});

test.each([
  ["What's my dog's name?", ['dog']],
  ['Which car did I have?', ['car']],
  ['Who is the user?', []],
  ['Was ist das?', []],
  ['Which cities have foxes?', ['city']],
  ['Is 4711 the number?', ['number']],
  ['Could you book a table for a quiet dinner next week in Lyon, not too expensive?', ['home']],
  ['我的猫叫什么名字？', ['猫']],
  ['犬の名前は何ですか？', ['犬']],
  ['ฉันแพ้อาหารอะไร', ['แพ้']],
  ['부산까지 얼마나 걸려요?', ['부산']],
  ['Как доехать до Казани?', ['Казань']],
])('the words of "%s" find %j', async (question, expected) => {
  const memory = await openStore([
    entry('dog', 'User: My dog is called Rex\n\nAssistant: Good boy!'),
    entry('car', 'User: I drove a blue car\n\nAssistant: Nice!'),
    entry('career', 'User: Das ist my career, or dogma\n\nAssistant: Oh!'),
    entry('city', 'A fox came into the city'),
    entry('home', 'We moved to Lyon'),
    entry('number', 'Order 4711'),
    entry('other number', 'Order 47110'),
    entry('猫', '我的猫叫小白，今年三岁。'),
    entry('犬', '私の犬の名前はポチです。'),
    entry('แพ้', 'ฉันแพ้กุ้ง'),
    entry('부산', '여동생은 부산에 살아요'),
    entry('Казань', 'Моя бабушка любит Казань'),
  ]);
  expect(ids(await memory.wordSearch(question))).toEqual(expected);
});

test('a long text without any marks is looked for as well', async () => {
  const { memory } = await open({ 'a.jsonl': toLines(entry('told', '我们在公园里看到了一只苍鹭')) });
  expect(ids(await memory.wordSearch('苍鹭在公园里'.repeat(40_000)))).toEqual(['told']);
});

test.each([
  ['هل حديقتي كبيرة؟', 'متى نسقي الحديقة؟', 'نأكل البيتزا في رومانيا'],
  ['كم وردة في المانيا؟', 'سافرت إلى ألمانيا', 'سافرت إلى رومانيا'],
  ['البيت', 'وبيتنا قريب', 'تثبيت البرنامج'],
  ['הגינה', 'השקיתי את גינתי ובגינה פרחים', 'שתיתי קפה'],
])('%j is found though the words around are written as one with it', async (question, content, other) => {
  const memory = await openStore([entry('1', content), entry('2', other)]);
  expect(ids(await memory.wordSearch(question))).toEqual(['1']);
});

test('a rare word says more than those that many memories share', async () => {
  const lessons = Array.from({ length: 300 }, (_, number) =>
    entry(`${number}`, 'A lesson for beginners at school'),
  );
  const memory = await openStore([...lessons, entry('violin', 'Theo plays the violin')]);
  expect(ids(await memory.wordSearch('Is there a violin lesson for beginners at his school?'))).toEqual([
    'violin',
  ]);
});

test('a long memory with every word asked for comes before short ones with some of them', async () => {
  const some = ['garden gate', 'garden hose', 'hose rack', 'gate key', 'a new gate for the garden'];
  const told = 'The hose for the garden hangs behind the gate. ';
  const memory = await openStore([
    ...some.map((content) => entry(content, content)),
    ...Array.from({ length: 40 }, (_, number) => entry(`${number}`, `Tea and biscuits, ${number}`)),
    entry('all', told.repeat(4) + 'We talked about the weather and the neighbours for a while. '.repeat(3)),
  ]);
  expect(ids(await memory.wordSearch('Where is the hose, behind the garden gate?'))[0]).toBe('all');
});

test('what is said later comes first if it holds all words, however many memories hold some of them', async () => {
  const some = ['The violin lesson', 'A lesson in the garden', 'A violin', 'Another lesson'];
  const memory = await openStore(
    Array.from({ length: 200 }, (_, number) => entry(`${number}`, some[number % 4]!)),
  );
  const question = 'Was there a violin lesson in the garden?';
  expect(await memory.wordSearch(question)).toHaveLength(20);
  const { id } = await memory.addMemory({ type: 'chat', content: 'Lesson: violin, garden', tags: [] });
  expect((await memory.wordSearch(question))[0]).toMatchObject({ id, __score: 1 });
});

test('equally good memories come in the same order, whichever file is read first', async () => {
  const words = ['green', 'black', 'white', 'iced'].map((kind) => entry(kind, `Some ${kind} tea`));
  const search = async (...files: object[][]) => {
    const { memory } = await open(
      Object.fromEntries(files.map((records, number) => [`${number}.jsonl`, toLines(...records)])),
      { embeddingProviderFactory: embedTopics },
    );
    return [await memory.wordSearch('tea', { max: 2 }), await memory.hybridSearch('tea', { max: 2 })].map(
      ids,
    );
  };
  const [first, last] = [words.slice(0, 2), words.slice(2)];
  expect(await search(first, last)).toEqual(await search(last, first));
});

test('hybrid search finds the most valuable of many matches, wherever it is stored', async () => {
  const many = Array.from({ length: 100 }, (_, number) => entry(`${number}`, `tea ${number}`));
  const memory = await openStore([...many, entry('mine', 'tea', { tags: ['speaker:user'] })]);
  expect(ids(await memory.hybridSearch('tea', { max: 2 }))).toEqual(['mine', '0']);
});

test('a memo lifts what it is linked with, or stands for it', async () => {
  const long = 'tea '.repeat(20);
  const memory = await openStore([
    entry('plain', long),
    entry('linked', long),
    entry('memo', long, { type: 'memo' }),
    entry('under another memo', long),
    entry('other memo', 'coffee', { type: 'memo' }),
    edge('memo', 'linked'),
    edge('under another memo', 'other memo'),
  ]);
  const search = async (options = {}) => ids(await memory.hybridSearch('tea', { type: 'chat', ...options }));
  expect(ids(await memory.hybridSearch('tea'))).toEqual(['memo', 'linked', 'under another memo', 'plain']);
  expect(ids(await memory.hybridSearch('tea', { collapse: true }))).toEqual([
    'memo',
    'under another memo',
    'plain',
  ]);
  expect(await search({ noMemoBoost: true })).toEqual(['linked', 'under another memo', 'plain']);
  expect(ids(await memory.wordSearch('tea', { collapse: true }))).toContain('linked');
});

const filtered = entry('1', '', { type: 'memo', tags: ['a', 'project:p'] });
test.each([
  [{}, true],
  [{ type: 'memo' }, true],
  [{ type: 'Memo' }, false],
  [{ excludeTypes: ['MEMO'] }, false],
  [{ tags: ['a', 'b'] }, true],
  [{ tags: ['a', 'b'], tagMode: 'all' as const }, false],
  [{ tags: [] }, true],
  [{ projectId: 'p' }, true],
  [{ projectId: 'q' }, false],
  [{ timestamp_before: Date.parse(timestamp), timestamp_after: Date.parse(timestamp) }, true],
  [{ timestamp_before: Date.parse(timestamp) - 1 }, false],
  [{ timestamp_after: Date.parse(timestamp) + 1 }, false],
  [{ timestamp_after: Number.NaN }, true],
])('the filter %j lets a record pass: %j', (options, isMatch) => {
  expect(matchesFilters(filtered, options)).toBe(isMatch);
});

test('a record with a time that cannot be read passes no time filter', () => {
  expect(matchesFilters({ ...filtered, timestamp: 'May' }, { timestamp_after: 0 })).toBe(false);
});

const DAY = '2026-05-0';
const talk = (conversation: string, title: string, day: number, more: object = {}) => [
  entry(`${conversation}-1`, 'When does it leave?', {
    timestamp: `${DAY}${day}T10:00:00.000Z`,
    tags: [
      'speaker:user',
      `conversation:${conversation}`,
      `title:${title.toLowerCase().replaceAll(/[^\p{L}]+/gu, '_')}`,
    ],
    data: { title },
    ...more,
  }),
  entry(`${conversation}-2`, 'At noon.', {
    timestamp: `${DAY}${day}T10:01:00.000Z`,
    tags: ['speaker:assistant', `conversation:${conversation}`],
    data: { title },
  }),
];

test.each([
  ["What did we say in 'Ferry to the Faroe Islands'?", ['ferry-1'], ['ferry-1']],
  ['what was the price in ferry to the faroe islands', ['ferry-1'], ['ferry-1']],
  ['Faroe ferries', [], ['newer-1', 'ferry-1']],
  ['Read "Gardening" again', ['garden-1'], ['garden-1']],
  // By chance, one of many words.
  ['Is gardening good for my old and aching back?', [], []],
  ['Do a code review of this', ['review-1'], ['review-1']],
  ['A code review of this function', [], []],
  ['Does the code review of my Rust project for Anna in Lisbon cost much?', [], []],
  ['我们在东京之旅里说了什么？', ['tokyo-1'], ['tokyo-1']],
  ['archived titles', [], []],
])('%s: conversations are found by their titles', async (text, named, found) => {
  const memory = await openStore([
    ...talk('ferry', 'Ferry to the Faroe Islands', 1),
    ...talk('newer', 'Faroe: ferry, hotel', 2),
    ...talk('garden', 'Gardening', 3),
    ...talk('review', 'Code review', 4),
    ...talk('tokyo', '东京之旅', 5),
    ...talk('gone', 'Archived titles', 6, { tags: ['dream:archived', 'speaker:user', 'conversation:gone'] }),
  ]);
  await memory.deleteEntriesBatch(['gone-2']);
  expect(ids(await memory.titleSearch(text, { isNamed: true }))).toEqual(named);
  expect(ids(await memory.titleSearch(text))).toEqual(found);
});
