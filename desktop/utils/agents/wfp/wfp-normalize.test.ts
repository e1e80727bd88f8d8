/*
 * Pins down what outside tools get from keystones, profiles, searches and timeline events. The
 * modules run for real, with no mocks, on small hand-made records. Where the current day matters,
 * the tests pass `today` themselves, so results do not depend on the clock.
 */
import { expect, test } from 'vitest';
import { normalizeKeystone, renderCurrentDeclarations, selectFreshKeystones } from './keystones.js';
import { microWithFreshness, normalizeProfile } from './profile.js';
import { contentKeyOf } from './search-results.js';
import { applySearchSafeguards } from './search-safeguards.js';
import { normalizeTimelineEvent } from './timeline-events.js';

/**
 * Wraps fields as `extensionsOf` does, with the key spelled out so that a change of the constant
 * fails here.
 */
const provider = (fields: object) => ({ extensions: { 'com.kestrelbay': fields } });

// Each pair gives the fields that differ from a plain keystone, before and after. A value that is
// replaced by a more general one survives under `extensions`: "Merged" becomes "superseded" but
// stays readable as `provider_status`. The category "constructor" checks that names inherited by
// every object do not count as known ones.
test.each([
  [{ status: 'Merged' }, { status: 'superseded', ...provider({ provider_status: 'merged' }) }],
  [{ source: 'miner' }, { source: 'inferred' }],
  [{ source: 'survey' }, { source: 'other', ...provider({ provider_source: 'survey' }) }],
  [
    { category: 'Rule', importance: 0 },
    { category: 'rule', importance: 0 },
  ],
  [
    { category: 'constructor', sensitivity: 'HIGH' },
    { category: 'other', sensitivity: 'high' },
  ],
])('of a keystone, %j becomes %j', (record, expected) => {
  // What a keystone with nothing but content turns into. The id is made from the text.
  const plain = { id: 'ks_I_sail', content: 'I sail', category: 'other', source: 'other', status: 'active' };
  expect(normalizeKeystone({ content: ' I  sail ', ...record })).toEqual({
    ...plain,
    content: 'I  sail',
    ...expected,
  });
});

test('only what still holds is handed out, newest first', () => {
  // "confirmed" comes first because its confirmation in 2026 outweighs its creation in 2020.
  // "soon" is no date, so that keystone sorts last but is kept, while retired and blank ones are
  // dropped.
  const keystones = [
    { id: 'undated', content: 'a', lastConfirmedAt: 'soon' },
    { id: 'old', content: 'b', createdAt: '2025-01-01' },
    { id: 'gone', content: 'c', status: 'retired', createdAt: '2026-01-01' },
    { id: 'confirmed', content: 'd', createdAt: '2020-01-01', lastConfirmedAt: '2026-01-01' },
    { id: 'blank', content: ' ' },
  ];
  expect(selectFreshKeystones(keystones).map(({ id }) => id)).toEqual(['confirmed', 'old', 'undated']);
  expect(selectFreshKeystones(keystones, { limit: 1 })).toHaveLength(1);
});

test('a profile loses nothing when its fields become prose', () => {
  const communication_style = { tone: 'dry', characteristics: ['short', '', 'kind'] };
  // Prose of this is empty, so the top-level field disappears. The object itself still has two
  // keys, and `dropEmpty` looks no deeper than that, so the structured copy stays.
  const tools_and_workflows = { custom_tools: [], notes: '' };
  const exported = {
    kestrelbAY_profile: { core_profile: { name: ' Ada ' }, communication_style, tools_and_workflows },
  };
  expect(normalizeProfile(exported)).toEqual({
    schema_version: '1.0',
    name: 'Ada',
    communication_style: 'tone: dry\ncharacteristics: short, kind',
    ...provider({ tools_and_workflows, communication_style }),
  });
  expect(normalizeProfile(undefined)).toEqual({ schema_version: '1.0' });
});

test('the short text says once of which day it is', () => {
  const dated = microWithFreshness(' I sail. ', '2026-03-05');
  expect(dated).toBe('I sail.\n(profile as of 2026-03-05)');
  // Feeding the result back in must not add the day twice.
  expect(microWithFreshness(dated, '2026-03-05')).toBe(dated);
  expect(microWithFreshness('I sail.', null)).toBe('I sail.');
  expect(microWithFreshness(' ', '2026-03-05')).toBe('No profile is available yet in this context store.');
});

test('what must never be done is declared first; what is private or out of date is not', () => {
  const rule = (content: string, fields: object = {}) => ({ category: 'rule', content, ...fields });
  // The constraint is listed last and was confirmed in 2020, yet must lead all thirty rules.
  // "Until today" is already out on the very day of its `stale_after`.
  const declared = renderCurrentDeclarations(
    [
      ...Array.from({ length: 30 }, (_, day) => rule(`Rule ${day}`, { createdAt: new Date(day * 1e9) })),
      rule('Secret', { sensitivity: 'high' }),
      rule('Until today', { stale_after: '2026-03-05' }),
      { category: 'identity', content: 'Ada' },
      { category: 'constraint', content: 'Never deploy on Fridays', lastConfirmedAt: '2020-01-01' },
    ],
    { today: '2026-03-05', limit: 2 },
  );
  // The first line of the output is skipped, so only the entries are compared.
  expect(declared.split('\n').slice(1)).toEqual([
    '- Never deploy on Fridays (confirmed 2020-01-01)',
    '- Rule 0',
  ]);
  // Identity alone declares nothing, so not even a first line is printed.
  expect(renderCurrentDeclarations([{ category: 'identity', content: 'Ada' }])).toBe('');
});

/**
 * The id repeats the content, which lets expectations name keystones by their text. The status
 * sits in a tag, where `readStatus` looks first.
 */
const keystone = (content: string, status = 'approved') => ({
  id: content,
  type: 'keystone',
  content,
  tags: [`status:${status}`],
});
const idsOf = (...input: Parameters<typeof applySearchSafeguards>) =>
  applySearchSafeguards(...input).results.map(({ id }) => id);

test('outside tools see no proposal, no replaced keystone and nothing private', () => {
  const records = [
    keystone('Lives in Oslo'),
    keystone('Lives in Rome'),
    keystone('Maybe', 'pending'),
    keystone('Was', 'superseded'),
    keystone('Bank PIN'),
    { id: 'diary', type: 'memo', content: 'a', data: { sensitivity: 'High' } },
    { id: 'memo', type: 'memo', content: 'b' },
  ];
  // The doubled space in "Lives in  Oslo" shows that keys ignore spacing. Rome is approved by its
  // own tag but absent from the live set, and that absence alone removes it.
  const overlay = {
    // The copies among the memories still say that all of them hold.
    liveKeystoneContents: new Set(['Lives in  Oslo', 'Bank PIN'].map(contentKeyOf)),
    sensitiveKeystoneContents: new Set([contentKeyOf('Bank PIN')]),
  };
  expect(idsOf(records, overlay)).toEqual(['Lives in Oslo', 'memo']);
  // Other memories that say it come with their date or speaker.
  const alike = ['2015-07: Bank PIN', 'User: Bank PIN'].map((content) => ({ type: 'chat', content }));
  // `contentKeyOf` cuts off the added date or speaker, so both chats share the key of the
  // sensitive keystone and are raised to "high".
  expect(idsOf(alike, overlay)).toEqual([]);
  expect(idsOf(records, { ...overlay, includeSensitive: true })).toContain('Bank PIN');
  // Turning `currentOnly` off brings back Rome and the superseded keystone, but neither the
  // pending proposal nor anything private.
  expect(idsOf(records, { ...overlay, currentOnly: false })).toEqual([
    'Lives in Oslo',
    'Lives in Rome',
    'Was',
    'memo',
  ]);
  // An empty set means that no keystone is live, so all are dropped. Without a set, the tags alone
  // would decide.
  expect(idsOf(records, { liveKeystoneContents: new Set() })).toEqual(['memo']);
});

test('old claims are marked, and left out on request only', () => {
  const records = ['due', 'later'].map((content) => keystone(content));
  // The stale day itself counts: "due" equals today and is marked, "later" is one day ahead and is
  // not.
  const options = {
    staleByContentKey: new Map([
      ['due', '2026-03-05'],
      ['later', '2026-03-06'],
    ]),
    today: '2026-03-05',
  };
  expect(applySearchSafeguards(records, options).results.map(({ stale }) => stale)).toEqual([
    true,
    undefined,
  ]);
  expect(idsOf(records, { ...options, excludeStale: true })).toEqual(['later']);
});

test('a find by its words has no score and passes every floor', () => {
  // "near" is a memo, which alone would mean "generated", but its speaker tag makes it
  // "user_stated". The score of "word" is a string, so it counts as no score and passes the floor,
  // while 0.2 falls below 0.5.
  const records = [
    { id: 'near', content: 'a', __score: 0.82, type: 'memo', tags: ['speaker:user'] },
    { id: 'far', content: 'b', score: 0.2, type: 'unheard-of' },
    { id: 'word', content: 'c', score: '0.1', type: 'notebook_page' },
  ];
  const { results, filters_applied } = applySearchSafeguards(records, { minScore: 0.5 });
  expect(results.map(({ id, score, origin }) => [id, score, origin])).toEqual([
    ['near', 0.82, 'user_stated'],
    ['word', undefined, 'recorded'],
  ]);
  expect(filters_applied).toMatchObject({ limit: 10, min_score: 0.5, relevance_scores: 'present' });
});

// Zero and NaN are falsy and take the default of 10; -3 is a real number and is raised to 1.
test.each([
  [0, 10],
  [100, 25],
  [-3, 1],
  [Number.NaN, 10],
])('a limit of %d means %d', (limit, expected) => {
  expect(applySearchSafeguards([], { limit }).filters_applied.limit).toBe(expected);
});

// The timestamp is made from noon in local time, so the expected day holds in whatever time zone
// the test runs. The last two events lack a date and a text, and are rejected.
test.each([
  [
    { content: 'Moved', timestamp: new Date(2026, 2, 5, 12).toISOString() },
    { id: 'ev_2026-03-05_Moved', date: '2026-03-05' },
  ],
  [
    { id: 'a', summary: 'New job', eventDate: '2026', category: 'Job' },
    { date: '2026', category: 'job' },
  ],
  [{ id: 'a', content: 'Sometime' }, undefined],
  [{ id: 'a', eventDate: '2026' }, undefined],
])('the event %j', (event, expected) => {
  const normalized = normalizeTimelineEvent(event);
  if (expected) expect(normalized).toMatchObject(expected);
  else expect(normalized).toBeUndefined();
});
