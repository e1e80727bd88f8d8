/*
 * Pins down what the redaction replaces before a text leaves the machine, and when a failed
 * provider call is tried again. The redaction tests compare whole inputs and outputs, including
 * what must stay untouched. The retry tests go through the `retry` helper, which runs the waits on
 * a test clock, so that a minute of waiting takes no real time.
 */
import { expect, test } from 'vitest';
import { createTestClock } from '../clock/clock.js';
import { redactPIIMessages, redactPIIText } from './redact-pii.js';
import { retryApiCall } from './retry-api-call.js';

// Names are found by their surroundings, not by a list: words like `From` or `Assigned to` before
// them, or a timestamp after them. That is why `To New York` becomes a person too. Links keep the
// addresses inside them, and values that are no strings come back unchanged.
test.each([
  ['Write to jo.doe+x@mail.example.org, please', 'Write to [EMAIL], please'],
  ['<...Jo@Example.ORG>', '<...[EMAIL]>'],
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
  // Compared at the end, to show that the redaction builds new messages and leaves the caller's
  // own alone.
  const before = structuredClone(messages);
  expect(redactPIIMessages(messages)).toStrictEqual([
    { role: 'user', name: 'jo@a.org', content: '[EMAIL]' },
    { role: 'user', content: ['[EMAIL]', { type: 'text', text: '[EMAIL]', id: 1 }, image] },
    { role: 'assistant', content: null, tool_calls: [{ id: 'jo@a.org' }] },
    { role: 'tool' },
    null,
  ]);
  expect(messages).toEqual(before);
  // Anything but a list of messages is handed back as it is, even a text with an address.
  expect(redactPIIMessages('jo@a.org')).toBe('jo@a.org');
});

test('a long token without an address costs no time', () => {
  // 1.2 million characters that may all stand in an address, but no `@`. A pattern that searched
  // ahead anew from each position would take quadratic time.
  const token = 'aB3-_.'.repeat(200_000);
  const start = performance.now();
  expect(redactPIIText(token)).toBe(token);
  expect(performance.now() - start).toBeLessThan(1000);
});

/** Makes a call that fails with each of the errors in turn, and tells when it was tried and how it ended. */
async function retry(errors: unknown[], debugLog?: (line: unknown) => void) {
  const times: number[] = [];
  const clock = createTestClock(0);
  const call = async () => {
    times.push(clock.now());
    // Takes the error out of the caller's array, so a test that needs one later must keep it
    // beforehand.
    if (errors.length > 0) throw errors.shift();
    return 'answer';
  };
  // Turns a rejection into a plain value, so one comparison covers both endings.
  const outcome = retryApiCall(call, undefined, undefined, debugLog, clock).catch((error) => error);
  // The first wait begins only after the first failure.
  await new Promise(setImmediate);
  await clock.advance(60_000);
  return { times, outcome: await outcome };
}

test('an overloaded provider is asked five times, with growing waits, and its last error is told', async () => {
  const errors = [1, 2, 3, 4, 5].map((attempt) => Object.assign(new Error(`${attempt}`), { status: 529 }));
  const last = errors[4];
  const log: unknown[] = [];
  const { times, outcome } = await retry(errors, (line) => log.push(line));
  expect(outcome).toBe(last);
  // The waits double: 1000, 2000, 4000 and 8000 ms add up to these times. No wait follows the
  // fifth failure.
  expect(times).toEqual([0, 1000, 3000, 7000, 15_000]);
  expect(log[3]).toBe('🔄 Rate limit hit (attempt 4/5). Retrying in 8000ms...');
});

// Two attempts mean that the error was retried and the second call answered; one means that it was
// passed on at once.
test.each([
  [new Error('429 Too many requests'), 2],
  [new Error('Model overloaded'), 2],
  [new Error('Rate limit'), 1],
  [{ status: 429 }, 1],
  [new Error('401 Invalid key'), 1],
  [null, 1],
])('after %j there are %i attempts', async (error, attempts) => {
  const { times, outcome } = await retry([error]);
  expect(outcome).toBe(attempts === 2 ? 'answer' : error);
  expect(times).toHaveLength(attempts);
});
