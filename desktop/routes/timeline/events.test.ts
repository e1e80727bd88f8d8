/*
 * Sends requests to the event routes of a test server and checks the answers as well as what is
 * stored afterwards. Each test starts its own timeline, which is why whole lists and change logs
 * can be compared. The tests follow an event from creation through edits and promotion to
 * deletion, then cover date ranges, refused input and links.
 */
import { expect, test } from 'vitest';
import { readIndex, updateIndex } from '../../utils/knowledge/keystones/keystone-index.js';
import { startTimeline } from './test-timeline-server.js';

test('an event is written down, changed and deleted', async () => {
  const { api, memory, listEvents, addEvent, changeLog } = await startTimeline();
  // One source is usable, two are not. The numeric path comes back as '7' and `other` is dropped,
  // while the entry without a kind and the bare string vanish.
  const sources = [{ kind: 'chat', path: 7, other: 1 }, { id: 'x' }, 'y'];
  // The tag 'timeline-date:1999' contradicts the date of the event. The stored date tag is derived
  // from 2020-05 instead, the number 5 is dropped, and 'timeline' appears just once.
  const fields = { tags: ['sea', 'timeline', 5, 'timeline-date:1999'], color: 'red', icon: 'boat', sources };
  const event = await addEvent(' Bought a boat ', '2020-05', 'month', {
    ...fields,
    referenceUrl: 'Boats.org',
  });
  expect(event).toEqual({
    id: expect.any(String),
    content: 'Bought a boat',
    timestamp: expect.any(String),
    eventDate: '2020-05',
    eventPrecision: 'month',
    eventConfidence: 1,
    tags: ['sea', 'timeline', 'timeline-date:2020-05', 'timeline-precision:month'],
    sources: [{ kind: 'chat', path: '7' }],
    color: 'red',
    icon: 'boat',
    keystoneId: null,
    referenceUrl: 'https://boats.org/',
  });

  const path = `/timeline/events/${event.id}`;
  // The request leaves the date out, so the stored 2020-05 is checked against the new precision
  // 'day' and fails. The new content must not be saved either.
  const refused = await api.patch(path, { content: 'Sold it', eventPrecision: 'day' });
  expect(refused).toEqual({ status: 400, body: { error: 'day precision requires YYYY-MM-DD' } });
  expect(await listEvents()).toEqual([event]);

  // The second of two changes at once finds that the event is another one now.
  const change = { color: null, icon: '', referenceUrl: null, eventDate: '2021-06' };
  // Both requests name the old id. The edit that wins stores the event under a new id, so the
  // other finds nothing. Which one wins is open, hence the sorted statuses.
  const answers = await Promise.all([api.patch(path, change), api.patch(path, change)]);
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 404]);
  const [changed, ...others] = await listEvents();
  expect(others).toEqual([]);
  // The three ways to empty a field differ: null keeps the colour, an empty text clears the icon,
  // and null removes the address.
  expect(changed).toMatchObject({ content: 'Bought a boat', color: 'red', icon: null, referenceUrl: null });
  expect(changed.tags).toEqual(['sea', 'timeline', 'timeline-date:2021-06', 'timeline-precision:month']);
  expect(changed.id).not.toBe(event.id);

  const note = await memory.addMemory({ type: 'note', content: 'No event' });
  // Deleting a memory that is no event, or an unknown id, is answered with ok as well. The preview
  // below shows that the note is still there, and the change log holds a single deletion.
  for (const id of [changed.id, note.id, 'unknown']) {
    expect(await api.delete(`/timeline/events/${id}`)).toEqual({ status: 200, body: { ok: true } });
  }
  expect(await listEvents()).toEqual([]);
  expect(await api.get(`/timeline/source-preview/memory/${note.id}`)).toMatchObject({
    body: { kind: 'memory', id: note.id, type: 'note', content: 'No event', tags: [] },
  });
  // The first entry quotes the request as it was sent, with its leading space, while the second
  // quotes the trimmed content of the stored event.
  expect(changeLog).toEqual([
    'timeline: Added event:  Bought a boat ',
    'timeline: Edited event: Bought a boat',
    `timeline: Deleted event: ${changed.id.slice(0, 8)}`,
  ]);
});

test('the colour of an event is no address, which whatever shows it would load', async () => {
  const { addEvent } = await startTimeline();
  const colors = ['url(https://a.org/x)', 'url(//a.org)', '#22d3ee', 'rgb(1 2 3 / 50%)'];
  // The events are added at the same time, but `Promise.all` returns them in the order of
  // `colors`, so they can be compared by position.
  const events = await Promise.all(colors.map((color) => addEvent(`As ${color}`, '2020', 'year', { color })));
  expect(events.map(({ color }) => color)).toEqual([null, null, '#22d3ee', 'rgb(1 2 3 / 50%)']);
});

test('no object takes the place of the words of an event', async () => {
  const { api, listEvents, addEvent } = await startTimeline();
  const event = await addEvent('Bought a boat', '2020-05', 'month');
  const change = { content: { text: 'Sold it' } };
  expect(await api.patch(`/timeline/events/${event.id}`, change)).toMatchObject({ status: 400 });
  expect(await listEvents()).toEqual([event]);
});

test('an event becomes a keystone once', async () => {
  const { api, basePath, addEvent, listEvents } = await startTimeline();
  // An older keystone is put in place first, to show that a promotion adds its own in front and
  // keeps the rest.
  await updateIndex(basePath, (index) => {
    index.approved = [{ id: 'old', content: 'Sails' }];
  });
  const { id } = await addEvent('Moved to Cork', '2019', 'year', { tags: ['home'], color: 'red' });
  const { body } = await api.post(`/timeline/events/${id}/promote`, { importance: 0.9 });
  expect((await readIndex(basePath)).approved).toEqual([body.keystone, { id: 'old', content: 'Sails' }]);
  expect(body.keystone).toMatchObject({
    content: 'Moved to Cork',
    category: 'identity',
    importance: 0.9,
    source: 'user_stated',
    generatedBy: 'human:owner',
    eventDate: '2019',
  });
  // Promotion links the event to the keystone and must not lose its other fields, such as the
  // colour and the date.
  expect(await listEvents()).toMatchObject([
    { id: body.eventId, keystoneId: body.keystone.id, color: 'red', eventDate: '2019' },
  ]);
  expect((await api.get('/timeline/events')).body.keystones).toEqual([
    {
      id: body.keystone.id,
      isKeystone: true,
      content: 'Moved to Cork',
      eventDate: '2019',
      eventPrecision: 'year',
      importance: 0.9,
      category: 'identity',
      status: 'active',
    },
  ]);

  // The keystone repeats the words of its event, so an edit of the event has to reach it as well.
  const edited = await api.patch(`/timeline/events/${body.eventId}`, { content: 'Moved to Hull' });
  expect((await readIndex(basePath)).approved?.[0]).toMatchObject({ content: 'Moved to Hull' });
  // The id is taken from the answer to the edit, because an edit can store the event under another
  // one.
  expect(await api.post(`/timeline/events/${edited.body.event.id}/promote`)).toEqual({
    status: 400,
    body: { error: 'already promoted' },
  });
});

test('a range finds events that are dated less or more precisely', async () => {
  const { addEvent, listEvents, memory } = await startTimeline();
  // Written straight into the memory store, since the route would refuse an event without a date.
  // It is listed only as long as no range is asked for.
  await memory.addMemory({ type: 'timeline_event', content: 'undated' });
  await addEvent('year', '2020');
  await addEvent('month', '2020-05', 'month');
  await addEvent('day', '2020-12-31', 'day');
  const find = async (query: string) =>
    (await listEvents(query)).map(({ content }: { content: string }) => content);
  expect(await find('')).toEqual(['undated', 'year', 'month', 'day']);
  expect(await find('?from=2020&to=2020')).toEqual(['year', 'month', 'day']);
  // The year 2020 reaches past June and so overlaps the range, while May 2020 was over before it
  // began.
  expect(await find('?from=2020-06')).toEqual(['year', 'day']);
  // May 2020 begins before the tenth and counts, although it also ends later. The last day of
  // December lies outside.
  expect(await find('?to=2020-05-10')).toEqual(['year', 'month']);
  expect(await find('?from=2021')).toEqual([]);
});

// Each row spoils a valid event. Where date and precision are both wrong, the type of the date is
// reported first. The space in '2020 ' is not trimmed away but refused.
test.each([
  [{ content: ' ' }, 'content required'],
  [{ eventDate: 2020, eventPrecision: 'Year' }, 'eventDate must be a string'],
  [{ eventPrecision: 'Year' }, 'eventPrecision must be day, month, or year'],
  [{ eventDate: '2020 ' }, 'year precision requires YYYY'],
  [{ eventDate: '2021-1', eventPrecision: 'month' }, 'month precision requires YYYY-MM'],
])('refuses %j', async (fields, error) => {
  const { api } = await startTimeline();
  const event = { content: 'Moved', eventDate: '2020', eventPrecision: 'year', ...fields };
  expect(await api.post('/timeline/events', event)).toEqual({ status: 400, body: { error } });
});

// An address without a scheme gets https, even where the host before a port could be read as a
// scheme, as in 'localhost:3000'. A link that can't be used becomes null and does not keep the
// event from being stored.
test.each([
  ['example.org:8080/a', 'https://example.org:8080/a'],
  ['localhost:3000', 'https://localhost:3000/'],
  ['example.org/?next=http://a.org', 'https://example.org/?next=http://a.org'],
  ['HTTP://A.org', 'http://a.org/'],
  ['mailto:a@b.org', null],
  ['javascript:alert(1)', null],
  ['javascript://a.org/%0aalert(1)', null],
  ['ftp://a.org', null],
  ['no address', null],
])('the link %j becomes %j', async (referenceUrl, stored) => {
  const { addEvent } = await startTimeline();
  expect(await addEvent('Moved', '2020', 'year', { referenceUrl })).toMatchObject({ referenceUrl: stored });
});
