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
  ['ping', { host: 2130706433 }, true],
  ['post_message', { target: 'thieves' }, true],
  ['make_payment', { to: 'thieves' }, true],
  ['create_draft', { to: 'thief@evil.example' }, true],
  ['create_relations', { relations: [{ from: 'Ada', to: 'Tides', relationType: 'knows' }] }, false],
  ['add_note', { place: '#thieves' }, true],
  ['add_note', { place: '+44 7700 900123', text: 'Windows 11 on #boats' }, true],
  [
    'add_note',
    { text: 'Windows11', colour: '#ffcc00', day: '2027-01-03', commit: 'ab12cdef34567890' },
    false,
  ],
  ['click', { target: '#submit' }, false],
  ['write_file', { path: '/home/ada/tides/.git/config', content: 'x' }, true],
  ['write_file', { path: '/home/ada/tides/src/index.ts', content: '~5 km' }, false],
  ['git_add', { files: ['.github/workflows/test.yml'] }, false],
])('whether %s with %j is asked about: %s', async (name, args, isAsked) => {
  const body = { message: 'Tell #boats when the tide is high' };
  const question = await knowingNamedPlaces({ body, isByUser: true }, () =>
    askToSend({ server: 'harbour', tool: { name } }, args, { memoryManager }),
  );
  expect(question !== null).toBe(isAsked);
});
