/*
 * Checks which texts, and in two places which order or times, `readMessages` yields for a raw
 * conversation. Conversations come from `createTestConversation`, which chains messages by
 * `parent`, or from the local `createTree`, which links nodes by `children` alone, so both ways of
 * finding a thread are run. Expected values are whole lists or joined texts, so a message that is
 * wrongly kept or dropped fails a test just as a wrong text does.
 */
import { expect, test } from 'vitest';
import { readMessages } from './read-messages.js';
import { createTestConversation } from './test-exports.js';

/**
 * Spreading the conversation gives `readMessages` the plain record it takes; spreading the
 * generator runs it to its end.
 */
const textsOf = (conversation: object) => [...readMessages({ ...conversation })].map(({ text }) => text);

/**
 * Its size shows up in the text as "1024x768"; a case below sets `width` to null and expects
 * "[Image]" without a size.
 */
const image = { content_type: 'image_asset_pointer', width: 1024, height: 768 };
const spoken = { content_type: 'audio_transcription', text: 'Which knot?' };

// Each row holds the expected text and the content of a single message. As that message stands at
// place 0, its role is user, so `tidyAnswer` has no part in these results.
test.each<[string | undefined, object]>([
  ['one\ntwo', { content_type: 'text', parts: ['one', {}, 'two '] }],
  [undefined, { content_type: 'text', parts: [{}, ' '] }],
  ['what is this?\n[Image 1024x768]', { content_type: 'multimodal_text', parts: ['what is this?', image] }],
  ['Which knot?\n[Image]', { content_type: 'multimodal_text', parts: [spoken, { ...image, width: null }] }],
  ['[Code: code]\nprint(1)', { content_type: 'code', language: 'unknown', text: 'print(1)' }],
  ['[Browsing quote from unknown source]\nOpen.', { content_type: 'tether_quote', text: 'Open.' }],
  [
    `[Browsing result]\n${'x'.repeat(2000)}... [truncated]`,
    { content_type: 'tether_browsing_display', result: 'x'.repeat(2500) },
  ],
  [
    '[Thinking]\na\nb',
    { content_type: 'thoughts', thoughts: [{ content: 'a ' }, { content: ' ' }, { content: 'b' }] },
  ],
  [undefined, { content_type: 'thoughts', thoughts: [{ content: '' }] }],
  ['[Code output]\n5', { content_type: 'execution_output', text: '5' }],
  ['[Tool error]\noh', { content_type: 'system_error', text: 'oh' }],
  [
    '[Custom Instructions]\nBe brief',
    { content_type: 'user_editable_context', user_instructions: 'Be brief' },
  ],
  [undefined, { content_type: 'reasoning_recap', content: 'Thought for 4s' }],
  ['new kind', { content_type: 'something', parts: ['new kind'] }],
])('%j', (text, content) => {
  // Content without text must give no message at all, not one with an empty text, hence the empty
  // list for undefined.
  expect(textsOf(createTestConversation('T', [{ content }]))).toEqual(text === undefined ? [] : [text]);
});

// What is addressed to a tool is dropped unless its content is code or it goes to the side window.
test('only what was said between the user and the model counts', () => {
  // The value goes in as JSON text, because `readCall` parses a string.
  const toTool = (recipient: string, value: object) => ({
    role: 'assistant',
    recipient,
    content: { content_type: 'code', language: 'json', text: JSON.stringify(value) },
  });
  // A hidden message is dropped whatever its role; here it would otherwise count as a question of
  // the user.
  const hidden = { metadata: { is_visually_hidden_from_conversation: true } };
  // The two "canmore." calls must stay in this order: the second finds "Dear" in the "Dear
  // members" that the first has written, and yields the whole changed document, "Dearest members".
  const conversation = createTestConversation('T', [
    { role: 'system', text: 'You are helpful' },
    { ...hidden, role: 'user', text: 'Standing instructions' },
    { role: 'user', text: 'Write a note' },
    { role: 'assistant', recipient: 'bio', text: 'Writes notes' },
    { role: 'tool', recipient: 'assistant', text: 'Memory updated' },
    toTool('canmore.create_textdoc', { name: 'Note', content: 'Dear members' }),
    toTool('canmore.update_textdoc', { updates: [{ pattern: 'Dear', replacement: 'Dearest' }] }),
    toTool('python', { a: 1 }),
    { role: 'assistant', recipient: 'all', text: 'Done' },
  ]);
  // The call to python stays since it is code, while the text for "bio" and the tool's answer to
  // "assistant" are gone.
  expect(textsOf(conversation)).toEqual([
    'Write a note',
    'Dear members',
    'Dearest members',
    '[Code: json]\n{"a":1}',
    'Done',
  ]);
});

// Each update meets the same letter. "^Bye$" fits only once the "m" flag lets the anchors match at
// line ends, and "\1" becomes "Ada", which the group has found. Where nothing fits, or a search is
// cut off at its time limit, the replacement stands alone instead of the document.
test.each([
  [
    'changes a passage',
    { pattern: 'in 2027', replacement: 'in March 2028' },
    'Dear Ada,\nin March 2028.\nBye',
  ],
  ['writes all anew', { pattern: '.*', multiple: true, replacement: 'Hello' }, 'Hello'],
  [
    'keeps what it found',
    { pattern: 'Dear (\\w+)', replacement: 'Dear \\1 and Bo' },
    'Dear Ada and Bo,\nin 2027.\nBye',
  ],
  ['finds lines', { pattern: '^Bye$', replacement: 'Yours' }, 'Dear Ada,\nin 2027.\nYours'],
  ['does not fit', { pattern: 'in 1999', replacement: 'in 2000' }, 'in 2000'],
  ['would search for years', { pattern: '(.*.*)*(.*.*)*(.*.*)*x', replacement: 'in 2000' }, 'in 2000'],
])('an update of the side window %s', (_name, update, text) => {
  // The recipient is the same for both calls, as `readCall` tells writing from updating by the
  // fields `content` and `updates`, not by the tool's name.
  const call = (value: object) => ({
    role: 'assistant',
    recipient: 'canmore.update_textdoc',
    content: { content_type: 'code', text: JSON.stringify(value) },
  });
  // Three lines, so that anchors and ".*" give different results with different flags.
  const letter = 'Dear Ada,\nin 2027.\nBye';
  const conversation = createTestConversation('T', [call({ content: letter }), call({ updates: [update] })]);
  expect(textsOf(conversation)).toEqual([letter, text]);
});

// The user's first message has text, so the picture is taken to stand in it and only the PDF is
// named. The last has none, so both are named, and the names alone make it a message.
test('files that were sent along are named, also where nothing else was said', () => {
  // The type is spelled `mime_type` in one and `mimeType` in the other, as both are read.
  const attachments = [
    { id: 'file-1', name: 'Rack manual (2019).pdf', mime_type: 'application/pdf' },
    { id: 'file-2', name: 'rack.png', mimeType: 'image/png' },
  ];
  const conversation = createTestConversation('T', [
    { role: 'user', text: 'Which bolt?', metadata: { attachments } },
    { role: 'assistant', text: 'M6.', metadata: { attachments } },
    { role: 'user', text: '', metadata: { attachments } },
  ]);
  expect(textsOf(conversation)).toEqual([
    'Which bolt?\n[Attached: Rack manual (2019).pdf]',
    'M6.',
    '[Attached: Rack manual (2019).pdf]\n[Attached: rack.png]',
  ]);
});

// Only answers are tidied, so "Hm" and "A mail" stand in between to give the two answers the odd
// places, where the role defaults to assistant.
test('an answer has links where its sources were marked', () => {
  // The same string stands in the text and in `matched_text`, by which the link is looked up.
  const mark = '\uE200cite\uE202turn0search1\uE201';
  // The brackets must vanish from the title, as they would break the Markdown link.
  const item = { title: 'Roof [loads]', url: 'https://example.org/' };
  const conversation = createTestConversation('T', [
    'Hm',
    { text: `75 kg.${mark} So.`, metadata: { content_references: [{ matched_text: mark, items: [item] }] } },
    'A mail',
    { text: ':::writing{id="3" subject="Sunday"}\nDear all\n:::' },
  ]);
  expect(textsOf(conversation)).toEqual([
    'Hm',
    '75 kg. [Roof loads](https://example.org/) So.',
    'A mail',
    'Sunday\n\nDear all',
  ]);
});

/**
 * Without a time, `create_time` is undefined, which `findEnd` passes over as it is no number.
 */
const say = (time?: number) => ({
  author: { role: 'user' },
  create_time: time,
  content: { content_type: 'x' },
});

/** Nodes by their names, which are also their texts. */
function createTree(children: Record<string, string[]>, times: Record<string, number> = {}) {
  // Names that occur only as children become nodes too. Their order matters: between equal
  // branches, the first one wins.
  const names = [...new Set([...Object.keys(children), ...Object.values(children).flat()])];
  const nodes = names.map((name) => {
    const message = say(times[name]);
    return [
      name,
      {
        children: children[name] ?? [],
        message: { ...message, content: { ...message.content, text: name } },
      },
    ];
  });
  return Object.fromEntries(nodes);
}

/**
 * From "a", one branch is b, d and the other c, e, f. With 2 nodes against 3, the second is the
 * larger.
 */
const FORK = { a: ['b', 'c'], b: ['d'], c: ['e'], e: ['f'] };

// With a known `current_node`, the thread is climbed from there; "gone" is unknown, so the end is
// searched for. Time 9 at "d" beats 5 at "f" although its branch is smaller. In the circle, the
// climb from "b" stops when it meets "b" again. The flat list holds one wrapped message and one
// bare one.
test.each([
  ['the thread that the user saw last', { mapping: createTree(FORK), current_node: 'd' }, 'abd'],
  ['the larger branch', { mapping: createTree(FORK) }, 'acef'],
  ['the first of two equal branches', { mapping: createTree({ a: ['b', 'c'] }), current_node: 'gone' }, 'ab'],
  ['the newest end', { mapping: createTree(FORK, { a: 1, d: 9, f: 5 }) }, 'abd'],
  ['a circle', { mapping: createTree({ a: ['b'], b: ['a'] }), current_node: 'b' }, 'ab'],
  [
    'a flat list',
    { messages: [{ message: createTree({ a: [] }).a.message }, createTree({ b: [] }).b.message] },
    'ab',
  ],
])('takes %s', (_name, conversation, expected) => {
  expect(textsOf(conversation).join('')).toBe(expected);
});

// The time has to be null here: undefined would get the default time of `createTestConversation`.
test('a question without a time came after what stands before it', () => {
  const conversation = createTestConversation(
    'T',
    [
      { text: 'a', time: null },
      { text: 'b', time: 1_700_000_060 },
      { text: 'c', time: null },
    ],
    { create_time: 1_700_000_000 },
  );
  const times = [...readMessages(conversation)].map(({ timestamp }) => timestamp);
  // "a" has nothing before it and takes the conversation's own time, 22:13:20; "c" takes that of
  // "b", 60 seconds later.
  expect(times).toEqual(['2023-11-14T22:13:20.000Z', '2023-11-14T22:14:20.000Z', '2023-11-14T22:14:20.000Z']);
});
