import { expect, test } from 'vitest';
import type { OverlayConversation, OverlayMessage } from '#shared/lumora/lumora-chat.js';
import { openLumoraTools } from '../test-lumora-tools.js';

const at = (hour: number) => `2026-05-01T${String(hour).padStart(2, '0')}:00:00.000Z`;
const asked = (content: string, hour = 9) =>
  ({ role: 'user', content, timestamp: at(hour), viewAtTime: 'home' }) as OverlayMessage;
const answered = (thinking?: string) =>
  ({ role: 'assistant', content: 'Well', timestamp: at(9), model: 'm', thinking }) as OverlayMessage;

async function openChats(chats: Record<string, OverlayMessage[]>) {
  const tools = await openLumoraTools();
  const { startConversation, saveNewConversation } = tools.lumoraConversations;
  const saved: Record<string, OverlayConversation> = {};
  for (const [id, messages] of Object.entries(chats)) {
    saved[id] = { ...startConversation(), id, title: `About ${id}`, messages };
    await saveNewConversation(saved[id]);
  }
  return { ...tools, saved };
}

test.each([
  ['What about gardening', ['The gardening club', 'WHAT ABOUT GARDENING?']],
  ['the', ['The gardening club', 'Some other theme']],
  ['e-mail tips', ['Your mail is here']],
  ['Что с поездкой', ['Билеты на поездку есть, поездкой доволен']],
  ['nothing of it', []],
  ['dog vet', ['A vet saw both dogs']],
  ['天气 北京', ['明天北京的天气怎么样']],
])('a search for "%s" finds what holds all of it, or a telling word', async (query, expected) => {
  const texts = [
    'The gardening club',
    'Some other theme',
    'Your mail is here',
    'WHAT ABOUT GARDENING?',
    'Билеты на поездку есть, поездкой доволен',
    'A vet saw both dogs',
    'Dogma in velvet',
    '明天北京的天气怎么样',
  ];
  const { beginTurn } = await openChats({ gc_1: texts.map((text) => asked(text)) });
  const { results } = await beginTurn()('search_global_chats', { query });
  expect(results.map(({ snippet }: { snippet: string }) => snippet)).toEqual(expected);
});

test('the open conversation comes first, then the newest', async () => {
  const { beginTurn, saved, writeFile } = await openChats({
    gc_1: [asked('boat', 8)],
    gc_2: [asked('boat', 10), asked('car'), asked('boat', 12)],
    gc_3: [asked('boat', 11)],
  });
  await writeFile('memories/Lumora/global-chats/gc_4.json', '{"id": "gc_4", "mess');
  const call = beginTurn({ conversation: saved.gc_1 });
  const { results, ...counts } = await call('search_global_chats', { query: ' Boat ', limit: '3 or so' });
  expect(counts).toEqual({
    query: 'Boat',
    resultCount: 3,
    totalMatched: 4,
    currentConversationOnly: false,
  });
  expect(results).toMatchObject([
    { conversationId: 'gc_1', isCurrentConversation: true },
    { conversationId: 'gc_2', conversationTitle: 'About gc_2', messageIndex: 2, role: 'user' },
    { conversationId: 'gc_3', isCurrentConversation: false },
  ]);
  const here = await call('search_global_chats', { query: 'boat', currentConversationOnly: true });
  expect(here.resultCount).toBe(1);
  expect(await call('search_global_chats', { query: ' ' })).toBe('query is required');
});

test('a snippet shows the words in their surroundings', async () => {
  const { beginTurn } = await openChats({
    gc_1: [
      asked(`${'a'.repeat(10)}boat${'b'.repeat(300)}`),
      asked(`${'c'.repeat(100)}boat${'d'.repeat(46)}`),
    ],
  });
  const { results } = await beginTurn()('search_global_chats', { query: 'boat' });
  expect(results.map(({ snippet }: { snippet: string }) => snippet)).toEqual([
    `${'a'.repeat(10)}boat${'b'.repeat(136)}…`,
    `…${'c'.repeat(60)}boat${'d'.repeat(46)}`,
  ]);
});

test('old thinking is opened in bounds, and only where there is some', async () => {
  const { beginTurn } = await openChats({
    gc_many: Array.from({ length: 15 }, () => answered('a'.repeat(1000))),
    gc_long: Array.from({ length: 5 }, () => answered('a'.repeat(7000))),
    gc_two: [asked('Why?'), answered(' Because '), answered(), answered('So')],
  });
  const read = (conversationId: string, messageIndex?: unknown) =>
    beginTurn()('read_own_thinking', { conversationId, messageIndex });
  expect(await read('gc_many')).toMatchObject({ returned: 12, thinkingBearingTurns: 15, truncated: true });
  const { traces, returned } = await read('gc_long');
  expect([returned, traces[0].thinking.length]).toEqual([4, 6017]);
  expect((await read('gc_two', '3')).traces).toMatchObject([
    { messageIndex: 1, thinking: 'Because', model: 'm', replyExcerpt: 'Well' },
    { messageIndex: 3 },
  ]);
  expect(await read('gc_two', 0)).toMatchObject({ returned: 0, truncated: false, thinkingBearingTurns: 2 });
  expect(await read('gc_gone')).toBe('Conversation gc_gone not found.');
  expect(await read('gc_../x')).toContain('must be a gc_* id');
});
