/*
 * Runs real text documents with a real save queue against a server held in memory, which refuses a
 * save whose base it does not recognize. The tests change that server between or during saves,
 * then compare its text and history with what the user should end up with. Time is faked, so
 * pauses and retries pass only where a test advances them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { hashText } from '#shared/texts/hash-text.js';
import { REPLACING } from '#shared/texts/known-base.js';
import { ApiError } from '../server/api.js';
import type { DocumentKind, SentText } from './document-kind.js';
import { createSaveQueue } from './save-queue.js';
import { createTextDocument } from './text-document.js';

type Page = { id: string; text: string };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
});

/** A page that is open here, and stored where others write, too. `onSave` may do so just before a save arrives. */
function openPage(text: string) {
  const server = { text, onSave: () => {}, isAnswerLost: false, history: [] as string[] };
  async function replace({ text, base }: SentText): Promise<void> {
    const stored = server.text;
    // The document names its base by the full text at first and by the hash once that is computed,
    // so both must match.
    const known = [stored, await hashText(stored)];
    const isReplaced = known.some((each) => base === REPLACING + each);
    if (!isReplaced && !known.includes(base)) throw new ApiError('It has been changed meanwhile', 409);
    if (isReplaced) server.history.push(stored);
    server.text = text;
  }
  const kind: DocumentKind<Page> = {
    name: 'page',
    format: 'code',
    fields: [],
    queue: createSaveQueue(),
    readText: ({ text }) => text,
    withText: (page, text) => ({ ...page, text }),
    titleOf: ({ id }) => id,
    addressOf: (id) => id,
    load: async (id) => ({ id, text: server.text }),
    async save({ id }, _stored, sent) {
      const { onSave } = server;
      // Cleared before it is called, so a hook runs for one save only but can set the hook of the
      // next.
      server.onSave = () => {};
      onSave();
      if (sent) await replace(sent);
      // Thrown after the text was stored: the save counts as failed here, though the server has
      // it.
      if (server.isAnswerLost) throw new Error('The connection was cut');
      return { id, text: server.text };
    },
  };
  return { server, page: createTextDocument(kind, { id: 'a', text }) };
}

test('what others write while a conflict is settled stays, and the history holds what was replaced', async () => {
  const { server, page } = openPage('The river is long.\nBirds sang.\nNight fell.');
  server.text = 'The river is cold.\nBirds sang.\nNight fell.';
  page.edit({ text: 'The river is wide.\nBirds sang.\nNight fell.' });
  // The first save is refused, and the next one has the words of both.
  server.onSave = () => {
    server.onSave = () => {
      server.text += ' Owls sang.';
    };
  };
  // Three saves are sent. The first meets “cold” and gets a 409, the second meets the added owls
  // and gets another, and the third replaces that text, which therefore goes into the history.
  expect(await page.save()).toBe(true);
  expect(server.text).toBe('The river is wide.\nBirds sang.\nNight fell. Owls sang.');
  expect(server.history).toEqual(['The river is cold.\nBirds sang.\nNight fell. Owls sang.']);
});

test('while somebody types, a text is saved after pauses, and all of it in the end', async () => {
  const { server, page } = openPage('');
  const typed = { text: '', tell: () => {} };
  const editor = { on: (_event: string, tell: () => void) => Object.assign(typed, { tell }) };
  // Nothing else is asked of it.
  page.attach({ read: () => typed.text, editor } as never);
  let saves = 0;
  for (let key = 0; key < 100; key++) {
    // A used hook is gone, so each key sets it again.
    server.onSave = () => saves++;
    typed.text += 'a';
    typed.tell();
    await vi.advanceTimersByTimeAsync(100);
    // No timer waits for the hashes of the texts.
    for (let hashes = 0; hashes < 3; hashes++) await hashText('');
  }
  // The keys take ten seconds, and a running timer is not put off by the next key, which makes
  // about one save per second. A timer restarted by each key would never fire in the loop.
  expect(saves).toBeGreaterThan(5);
  expect(saves).toBeLessThan(11);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await page.save()).toBe(true);
  expect(server.text).toBe(typed.text);
  expect(page.state.getState().saving).toBe('saved');
});

test('a line whose save was not answered can be changed', async () => {
  const { server, page } = openPage('Night fell.');
  server.isAnswerLost = true;
  page.edit({ text: 'Night fell. Seven owls sang in the old tree.' });
  expect(await page.save()).toBe(false);
  server.isAnswerLost = false;
  page.edit({ text: 'Night fell. Eight owls sang in the old tree.' });
  // The old base gets a 409, but the loaded text equals the unanswered one, so it is not merged as
  // somebody else's change.
  await page.save();
  expect(server.text).toBe('Night fell. Eight owls sang in the old tree.');
});
