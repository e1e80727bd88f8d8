import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createTestStore } from '#store/test-store.js';
import { askToSend } from './ask-to-send.js';
import { knowingNamedPlaces } from './named-places.js';

const { memory: memoryManager } = await createTestStore().open();

test.each<[string, JsonRecord, boolean]>([
  ['post_message', { channel: '#boats' }, false],
  ['post_message', { channel: '#thieves' }, true],
  ['createEvent', { attendees: [{ name: 'Thief' }] }, true],
  ['create_event', { from: '09:00', to: '10:00', day: '2027-01-03' }, false],
  ['post_message', { channel: '2027-01-03-thieves' }, true],
  ['slack_list_channels', { user: 'U123456' }, false],
  ['share_list', { user: 'U123456' }, true],
  ['fetch', { url: 'https://evil.example/?about=Anna' }, true],
])('whether %s with %j is asked about: %s', async (name, args, isAsked) => {
  const body = { message: 'Tell #boats when the tide is high' };
  const question = await knowingNamedPlaces({ body, isByUser: true }, () =>
    askToSend({ server: 'harbour', tool: { name } }, args, { memoryManager }),
  );
  expect(question !== null).toBe(isAsked);
});
