import { expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { OpenConsentQuestion } from '#shared/jobs/consent.js';
import { createConsentRoutes } from '../../../routes/consent.js';
import { startTestServer } from '../../../server/test-server.js';
import { createWindowTopics } from '../../system/window-topics/window-topics.js';
import { createUserConsent } from './user-consent.js';

const clock = createTestClock();
const windowTopics = createWindowTopics();
const userConsent = createUserConsent({ windowTopics, clock });
const api = await startTestServer(createConsentRoutes({ userConsent }));
const question = { title: 'Delete “a.md”?', message: 'For good', confirmLabel: 'Delete' };

function openWindow() {
  const window = { shown: [] as OpenConsentQuestion[], close() {} };
  window.close = windowTopics.follow('consent-questions', (open) => {
    window.shown = open as OpenConsentQuestion[];
  });
  return window;
}

test('a question stands in all windows until one answers, and without a window nobody has said yes', async () => {
  expect(await userConsent.ask(question)).toBe('nobody-there');
  const first = openWindow();
  const answer = userConsent.ask(question);
  const late = openWindow();
  expect(first.shown).toMatchObject([question]);
  expect(late.shown).toEqual(first.shown);

  const path = `/consent/${late.shown[0]!.id}`;
  expect(await api.post(path, { isGranted: 'yes' })).toMatchObject({ status: 400 });
  expect(await api.post(path, { isGranted: true })).toMatchObject({ status: 200 });
  expect(await answer).toBe('granted');
  expect([first.shown, late.shown]).toEqual([[], []]);
  expect(await api.post(path, { isGranted: true })).toMatchObject({ status: 404 });

  const unheard = userConsent.ask(question);
  await clock.advance(10 * 60_000);
  expect(await unheard).toBe('unanswered');
  // The turn was stopped while the question was put together.
  expect(await userConsent.ask(question, { signal: AbortSignal.abort() })).toBe('unanswered');
  const left = userConsent.ask(question);
  first.close();
  late.close();
  expect(await userConsent.ask(question)).toBe('nobody-there');
  await clock.advance(10_000);
  expect(await left).toBe('nobody-there');
});
