/*
 * Tests the Grok import by uploading files to its route and comparing the answer and the chats
 * written to the profile. The input comes in three kinds: the account export in a ZIP, the archive
 * of X with its script wrapper, and plain JSON in many shapes. The detectedFormat of the answer
 * tells which shape was recognised. Each test opens a profile of its own, so a second upload
 * within a test meets only what that test has stored.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createGrokImportRoutes } from './grok.js';
import { openImportProfile, packZip } from './test-import-profile.js';

/** As exports of today write it. */
const response = (id: string, parent: string | null, sender: string, message: string) => ({
  response: {
    _id: id,
    parent_response_id: parent,
    sender,
    message,
    create_time: { $date: { $numberLong: '1785578400120' } },
  },
  share_link: null,
});

/**
 * Markup for a citation inside an answer. It must vanish without a trace: "Pike.", the card and "
 * Or carp." are expected as "Pike. Or carp."
 */
const CARD = '<grok:render card_id="b1" type="citation">\n<argument name="id">1</argument></grok:render>';

/**
 * Both r2 and r3 answer r1, so this chat branches, and no leaf says which answer was kept. The
 * senders are spelled in different ways, and the second conversation has no messages at all.
 */
const ACCOUNT = {
  conversations: [
    {
      conversation: { id: 'c1', title: 'Fish', leaf_response_id: null },
      responses: [
        response('r1', null, 'human', 'A fish of four letters'),
        response('r2', 'r1', 'ASSISTANT', 'Salmon.'),
        response('r3', 'r1', 'grok-3', `Pike.${CARD} Or carp.`),
      ],
    },
    { conversation: { id: 'c2', title: 'Opened and left' }, responses: [] },
  ],
  projects: [],
};

test('the export of an account arrives from its ZIP, without repeated answers, once', async () => {
  const { upload, readImported } = await openImportProfile(createGrokImportRoutes);
  // The second JSON file is no export and must not be taken for one.
  const zip = await packZip({
    'ttl/30d/export_data/u1/prod-grok-backend.json': ACCOUNT,
    'ttl/other.json': [1],
  });
  const answer = { success: true, detectedFormat: 'xai-account-export' };
  // An empty conversation is reported by its index, counted from 0, and does not stop the others.
  const errors = ['Conversation 1 (Opened and left): no messages found'];
  expect(await upload('/import-grok-file', { grokFile: ['a1.zip', zip] })).toEqual({
    status: 200,
    body: { ...answer, imported: 2, skippedDuplicates: 0, conversations: 1, errors },
  });
  const files = await readImported('Grok');
  // The 1785578400120 milliseconds in the responses are this moment, with the 120 kept.
  const about = { timestamp: '2026-08-01T10:00:00.120Z', type: 'grok_conversation' };
  const tags = ['source:grok', 'model:grok', 'conversation:c1', 'title:Fish'];
  // Two of the three responses arrive: with no leaf given, the later answer r3 is kept and
  // "Salmon." is left out.
  expect(files).toMatchObject({
    'fish.jsonl': [
      { ...about, content: 'A fish of four letters', tags: ['speaker:user', ...tags] },
      { ...about, content: 'Pike. Or carp.', tags: ['speaker:assistant', ...tags] },
    ],
  });
  // Only conversations with new messages are counted, hence 0 although the chat was read again.
  const again = await upload('/import-grok-file', { grokFile: ['a1.zip', zip] });
  expect(again.body).toMatchObject({ imported: 0, skippedDuplicates: 2, conversations: 0 });
});

test('an answer that was left for another one since the last import is marked', async () => {
  const { upload, readImported } = await openImportProfile(createGrokImportRoutes);
  const [{ conversation, responses }] = ACCOUNT.conversations as [(typeof ACCOUNT.conversations)[0]];
  // The first upload ends in r2 and stores "Salmon."; the second ends in r3, as if the user had
  // asked for another answer in between.
  for (const leaf_response_id of ['r2', 'r3']) {
    const chat = { conversation: { ...conversation, leaf_response_id }, responses };
    await upload('/import-grok-file', { grokFile: ['grok.json', { conversations: [chat] }] });
  }
  const [messages] = Object.values(await readImported('Grok'));
  // The answer that was left stays in the chat and is told apart only by this tag.
  const left = messages!.filter(({ tags }) => tags.includes('version:left'));
  expect(left.map(({ content }) => content)).toEqual(['Salmon.']);
});

/**
 * The minute is put behind a 0, so it must have a single digit.
 */
const item = (chatId: string, minute: number, originalName: string, message: string, fields = {}) => ({
  grokChatItem: {
    chatId,
    createdAt: `2025-01-04T08:0${minute}:00.000Z`,
    sender: { originalName },
    message,
    ...fields,
  },
});

test('chats held on X are put together from their messages', async () => {
  const { upload, readImported, profileRoot } = await openImportProfile(createGrokImportRoutes);
  // The items of two chats are mixed and out of order. In chat 1 the answer and its question share
  // minute 5 with the answer first, so sorting by time alone would leave them the wrong way round.
  const items = [
    item('1', 5, 'AGENT', 'On mild days.'),
    item('2', 3, 'USER', 'Does ice carry me?'),
    item('1', 5, 'USER', 'Is it awake in January?'),
    item('1', 1, 'USER', 'Whose track is this?'),
    item('1', 2, 'USER', '', {
      attachments: [{ mediaId: '7', fileName: 'track.jpg', mimeType: 'image/jpeg' }],
    }),
  ];
  // The file is a script that assigns the list to a variable, so the part before the list has to
  // go before it can be parsed as JSON. The picture 3-7.jpg belongs to the attachment with the
  // mediaId 7.
  const archive = await packZip({
    'data/grok-chat-item.js': `window.YTD.grok_chat_item.part0 = ${JSON.stringify(items)};`,
    'data/grok_chat_media/3-7.jpg': 'a track',
  });
  const { body } = await upload('/import-grok-file', { grokFile: ['x.zip', archive] });
  expect(body).toMatchObject({ imported: 5, conversations: 2, detectedFormat: 'x-archive-wrapper' });
  const { 'whose_track_is_this.jsonl': chat } = await readImported('Grok');
  // A message without text is kept for its attachment, whose file name stands in as the content.
  expect(chat?.map(({ tags, content }) => [tags[0], content])).toEqual([
    ['speaker:user', 'Whose track is this?'],
    ['speaker:user', '[Attached: track.jpg]'],
    ['speaker:user', 'Is it awake in January?'],
    ['speaker:assistant', 'On mild days.'],
  ]);
  // The reference has the name of the file in the archive, not track.jpg, as that is the name it
  // is copied under.
  expect(chat?.map(({ data }) => data)).toContainEqual({ imageRefs: [{ filename: '3-7.jpg' }] });
  expect(await readFile(join(profileRoot, 'imported-media/grok/3-7.jpg'), 'utf8')).toBe('a track');
});

const QUESTION = { role: 'user', content: 'Hello' };
const CHAT = { title: 'Hi', messages: [QUESTION] };

// Each row pairs the format to be reported with content of that shape. The last one is a bare list
// again, but its messages are in a mapping, where the node with a null message must be passed
// over.
test.each([
  ['bare-array', [CHAT]],
  ['object.conversations', { conversations: [CHAT] }],
  ['object.chats', { version: 1, chats: [CHAT] }],
  ['object.items', { items: [{ ...CHAT, messages: undefined, turns: [QUESTION] }] }],
  ['single-conversation', CHAT],
  ['object-map', { c1: CHAT }],
  ['bare-array', [{ name: 'Hi', mapping: { n1: { message: null }, n2: { message: QUESTION } } }]],
])('reads other shapes: %s', async (detectedFormat, content) => {
  const { upload, readImported } = await openImportProfile(createGrokImportRoutes);
  const { body } = await upload('/import-grok-file', { grokFile: ['grok.json', content] });
  expect(body).toMatchObject({ imported: 1, conversations: 1, errors: [], detectedFormat });
  expect(await readImported('Grok')).toMatchObject({ 'hi.jsonl': [{ content: 'Hello' }] });
});

test('messages are read by whatever names their parts have', async () => {
  const { upload, readImported } = await openImportProfile(createGrokImportRoutes);
  const long = 'How far is it from the jetty to the island, and is there a current in the sound?';
  // The three times are one moment, given in seconds, in milliseconds and as text. The parts of a
  // content list are joined by an empty line, and the last message is dropped as it holds only
  // blanks.
  const messages = [
    { author: { role: 'System' }, text: 'Be brief', create_time: 1_700_000_000 },
    { speaker: 'tool', content: { parts: [long] }, ts: 1_700_000_000_000 },
    { from: 'Grok', content: [{ text: 'Far.' }, 'No.'], date: '2023-11-14T22:13:20Z' },
    { body: '   ', role: 'user' },
  ];
  await upload('/import-grok-file', { grokFile: ['grok.json', [{ messages }]] });
  const [chat] = Object.values(await readImported('Grok'));
  // There are just two speakers in the result: "System" is stored as the assistant and "tool" as
  // the user.
  expect(chat?.map(({ tags, content, timestamp }) => [tags[0], content, timestamp])).toEqual([
    ['speaker:assistant', 'Be brief', '2023-11-14T22:13:20.000Z'],
    ['speaker:user', long, '2023-11-14T22:13:20.000Z'],
    ['speaker:assistant', 'Far.\n\nNo.', '2023-11-14T22:13:20.000Z'],
  ]);
  // Without an id or a title, the chat is named by its index and by the first user message, cut to
  // 60 characters. The message before that one is the assistant's and is passed over.
  expect(chat?.[0]?.tags.slice(3)).toEqual([
    'conversation:grok_import_0',
    `title:${long.slice(0, 60).trim()}…`,
  ]);
});

// A missing file or a wrong ending is answered with 400, and content that cannot be used with 500.
// The .txt holds valid JSON, so its ending alone decides.
test.each([
  [{}, 400, 'No file uploaded. Please select a Grok export file (.json or .js).'],
  [{ grokFile: ['grok.txt', '[]'] }, 400, 'Please upload a .json or .js file'],
  [{ grokFile: ['grok.json', '[{"title": "cut'] }, 500, 'Could not parse file as JSON: '],
  [{ grokFile: ['a.js', 'window.YTD.a = [1'] }, 500, '(after stripping X-archive wrapper): '],
  [{ grokFile: ['grok.json', '{"version": 1}'] }, 500, 'Could not find a conversations array'],
  [{ grokFile: ['grok.json', '5'] }, 500, 'Parsed JSON was neither an array nor an object'],
] as const)('refuses %j', async (fields, status, error) => {
  const { upload } = await openImportProfile(createGrokImportRoutes);
  expect(await upload('/import-grok-file', fields as never)).toEqual({
    status,
    body: expect.objectContaining({ error: expect.stringContaining(error) }),
  });
});
