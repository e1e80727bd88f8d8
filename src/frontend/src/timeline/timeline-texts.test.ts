/*
 * Checks the functions that turn timeline data into text: dates in words, site names and links,
 * the contents and escaping of an embed, and which file names are accepted as documents. Fixed
 * values go in and results are compared, so no test depends on another.
 */
import { expect, test } from 'vitest';
import { hostnameOf, safeHttpUrl } from '#lib/words/web-address.js';
import type { EventPrecision } from '#shared/profile/timeline.js';
import { isTimelineDocumentFile } from './document-files.js';
import { toEmbedEvents } from './embed/embed-events.js';
import { escapeHtmlAttr, escapeHtmlText, jsonForScript } from './embed/embed-text.js';
import { formatEventDate } from './event-date.js';

// The precision decides how much of a date is told. Leading zeros of a year are dropped, a
// thirteenth month is shown as it was given, and without a date or a precision the date is
// unknown.
test.each<[string | null, EventPrecision | null, string]>([
  ['1999', 'year', '1999'],
  ['2020-05', 'month', 'May 2020'],
  ['2020-05-03', 'day', 'May 3, 2020'],
  ['0079-08-24', 'day', 'August 24, 79'],
  ['0800', 'year', '800'],
  ['2020-13', 'month', '2020-13'],
  ['2020-05-03', null, 'Unknown date'],
  [null, 'day', 'Unknown date'],
])('an event of %s, known to the %s, is shown as "%s"', (date, precision, text) => {
  expect(formatEventDate(date, precision)).toBe(text);
});

test.each([
  ['https://www.example.org/a', 'example.org'],
  ['mailto:anna@example.org', 'mailto:anna@example.org'],
  ['the harbour office', 'the harbour office'],
])('the site of %s reads %s', (address, host) => {
  expect(hostnameOf(address)).toBe(host);
});

test.each([
  [' https://example.org/a ', 'https://example.org/a'],
  ['javascript:alert(1)', null],
  ['ftp://example.org', null],
  ['', null],
  [7, null],
])('of %j the link %j is left', (value, link) => {
  expect(safeHttpUrl(value)).toBe(link);
});

test('an embedded timeline has what is dated, and nothing of where it comes from', () => {
  const event = { id: 'e1', content: 'Launched', eventDate: '2020', eventPrecision: 'year' } as const;
  const sources = [{ kind: 'memory', id: 'm1' }];
  // Null and the undated entry drop out, id and sources are not passed on, and a missing reference
  // becomes an explicit null.
  expect(toEmbedEvents([null, { content: 'Some day' }, { ...event, sources, color: '#22d3ee' }])).toEqual([
    { content: 'Launched', eventDate: '2020', eventPrecision: 'year', color: '#22d3ee', referenceUrl: null },
  ]);
});

test('no text breaks out of its place in the embed', () => {
  // An ampersand is escaped even where it already begins an entity, so the reader sees the text
  // exactly as it was written.
  expect(escapeHtmlAttr('"a" &amp; b')).toBe('&quot;a&quot; &amp;amp; b');
  expect(escapeHtmlText('<b>&')).toBe('&lt;b&gt;&amp;');
  const data = { text: '</script><script>' };
  // Without a "<" no closing tag in the data can end the script element around it; parsing it back
  // shows that nothing is lost.
  expect(jsonForScript(data)).not.toContain('<');
  expect(JSON.parse(jsonForScript(data))).toEqual(data);
});

test.each([
  ['Diary.MD', true],
  ['letter.doc', false],
])('events can be looked for in %s: %s', (name, isReadable) => {
  expect(isTimelineDocumentFile(name)).toBe(isReadable);
});
