/*
 * Pins down what the masking without numbers changes and what it leaves alone, first for single
 * texts, then for lists of chat messages, and last for the time that a very long text takes.
 */
import { expect, test } from 'vitest';
import { measureWorkMs } from '#desktop/testing/measure-work.js';
import { redactPIIMessages, redactPIIText } from './redact-pii.js';

// Names go by their shape: two words of a capital and small letters a to z, after an indicator
// spelled exactly so or before a time. Hence "by", "ADA" and "Zoë" do not match, while "To New
// York" does. In the joined addresses, "%2C" counts as part of the second one and goes with it.
test.each([
  ['Write to jo.doe+x@mail.example.org, please', 'Write to [EMAIL], please'],
  ['<...Jo@Example.ORG>', '<...[EMAIL]>'],
  ['mailto:jo@a.org%2Cada@b.org', 'mailto:[EMAIL][EMAIL]'],
  [
    '(see https://a.org/u/jo@b.org?q=1), WWW.b.org/jo@c.org',
    '(see https://a.org/u/jo@b.org?q=1), WWW.b.org/jo@c.org',
  ],
  // A text that looks like a mark of our own gets no link put in.
  ['__URL_0__ and https://a.org', '__URL_0__ and https://a.org'],
  ['From: Ada Lovelace\nPosted by\n Ada Lovelace', 'From: [PERSON]\nPosted by\n [PERSON]'],
  ['Assigned to Ada Lovelace, moved To New York', 'Assigned to [PERSON], moved To [PERSON]'],
  ['Ada Lovelace 2026-01-02T03:04 wrote', '[PERSON] 2026-01-02T03:04 wrote'],
  [
    'by Ada Lovelace, From ADA LOVELACE, From Zoë Lovelace',
    'by Ada Lovelace, From ADA LOVELACE, From Zoë Lovelace',
  ],
  ['', ''],
  [null, null],
  [42, 42],
])('%j leaves the machine as %j', (text, redacted) => {
  expect(redactPIIText(text)).toBe(redacted);
});

test('messages keep their form and everything that is no text', () => {
  const image = { type: 'image', source: { data: 'jo@a.org' } };
  const messages = [
    { role: 'user', name: 'jo@a.org', content: 'jo@a.org' },
    { role: 'user', content: ['jo@a.org', { type: 'text', text: 'jo@a.org', id: 1 }, image] },
    { role: 'assistant', content: null, tool_calls: [{ id: 'jo@a.org' }] },
    { role: 'tool' },
    null,
  ];
  const before = structuredClone(messages);
  // The strict comparison also fails if the tool message gains a content field that is undefined,
  // which toEqual would let pass.
  expect(redactPIIMessages(messages)).toStrictEqual([
    { role: 'user', name: 'jo@a.org', content: '[EMAIL]' },
    { role: 'user', content: ['[EMAIL]', { type: 'text', text: '[EMAIL]', id: 1 }, image] },
    { role: 'assistant', content: null, tool_calls: [{ id: 'jo@a.org' }] },
    { role: 'tool' },
    null,
  ]);
  expect(messages).toEqual(before);
  expect(redactPIIMessages('jo@a.org')).toBe('jo@a.org');
});

test('a long token without an address costs no time', async () => {
  // These 1.2 million characters form a single run, so the address search may begin only once.
  // Beginning at each word boundary would make the work grow with the square of the length.
  const token = 'aB3-_.'.repeat(200_000);
  expect(await measureWorkMs(() => expect(redactPIIText(token)).toBe(token))).toBeLessThan(5000);
});
