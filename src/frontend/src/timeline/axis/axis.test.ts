/*
 * Checks the arithmetic behind the timeline without a browser: from written dates to timestamps,
 * then to sorted markers, a window of time, axis ticks, counted busy periods and placed words.
 * Most tests feed `placeMarkers` with bare events and hand its result on, as the drawing does; the
 * last two build dots by hand to set exact pixels. The current time, the scale and the width of
 * words are passed in as plain values, so the expected numbers hold on every day and machine. The
 * list is rendered to a string and read as text.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { TimelineEvent } from '#shared/profile/timeline.js';
import { DAY_MS } from '#shared/values/durations.js';
import { eventDateSpan, eventTimestamp } from '../event-time.js';
import { findBusyPeriods } from './busy-periods.js';
import { EventList } from './event-list.js';
import { placeMarkers, type TimelineMarker } from './markers.js';
import { placeLabels } from './place-labels.js';
import { axisTicks } from './ticks.js';
import {
  type Anchors,
  clampWindow,
  findBounds,
  fitWindow,
  spanOf,
  YEAR_MS,
  zoomWindow,
} from './time-window.js';

const now = Date.parse('2026-06-01T12:00Z');
const at = (date: string) => Date.parse(date);
const iso = (time: number) => new Date(time).toISOString().slice(0, 16);
const widthOf = (text: string) => text.length * 6.8;

// A year stands at its middle and a month on its 15th, with a span to the start of the next, while
// a day has both ends at noon. February 31 rolls over to March 3. The year 0019 is there because
// `Date.UTC` takes years from 0 to 99 as 1900 to 1999.
test.each([
  ['2019', 'year', '2019-07-01T00:00', ['2019-01-01T00:00', '2020-01-01T00:00']],
  ['2019-12', 'month', '2019-12-15T00:00', ['2019-12-01T00:00', '2020-01-01T00:00']],
  ['2023-02-31', 'day', '2023-03-03T12:00', ['2023-03-03T12:00', '2023-03-03T12:00']],
  ['0019', 'year', '0019-07-01T00:00', ['0019-01-01T00:00', '0020-01-01T00:00']],
] as const)('%s, known to the %s, stands at %s', (date, precision, time, span) => {
  expect(iso(eventTimestamp(date, precision))).toBe(time);
  expect(eventDateSpan(date, precision).map(iso)).toEqual(span);
});

test('in the list, each date stands below its year, however long ago', () => {
  const dates = ['0079-08-24', '0800-12-25', '0962-02', '1648', '2019-03-07'];
  // The number of parts tells the precision: '0962-02' has two, so index 1 gives 'month'.
  const events = dates.map((date) => ({
    id: date,
    content: 'Event',
    eventDate: date,
    eventPrecision: ['year', 'month', 'day'][date.split('-').length - 1],
  })) as TimelineEvent[];
  const markers = placeMarkers(events, []);
  const list = createElement(EventList, { markers, selection: null, goal: null, onPoint() {}, onOpen() {} });
  // Each tag becomes a space, so neighbouring elements end up two or more spaces apart, while
  // 'March 7' keeps its single one and survives the split below.
  const lines = renderToStaticMarkup(list)
    .replace(/<[^<>]*>/g, ' ')
    .split('Event');
  // Five events are few enough for the columns, where the year is cut from each date. Nothing
  // remains of '1648' but its heading.
  expect(
    lines
      .join('')
      .trim()
      .split(/\s{2,}/),
  ).toEqual(['2019', 'March 7', '1648', '962', 'February', '800', 'December 25', '79', 'August 24']);
});

test('only what shares a date is stacked, and an unreadable date spoils nothing', () => {
  const event = (id: string, eventDate: string | null, eventPrecision: string | null) =>
    ({ id, content: id, eventDate, eventPrecision }) as TimelineEvent;
  const events = [
    event('c', '2019-06-01', 'day'),
    event('a', '2019-06-01', 'day'),
    event('b', '2019-06-01', 'day'),
    event('d', '2019-06', 'month'),
    event('e', 'in June', 'day'),
    event('f', null, null),
  ];
  // The three of June 1 come out as a, b, c though given as c, a, b. The month has a stack of its
  // own, starting again at 0.
  expect(placeMarkers(events, []).map(({ id, stackIndex }) => [id, stackIndex])).toEqual([
    ['a', 0],
    ['b', 1],
    ['c', 2],
    ['d', 0],
  ]);
});

const nothing: Anchors = { earliest: null, latest: null, birth: null, now };
const life: Anchors = { earliest: at('1950-07-01'), latest: at('2030-07-01'), birth: at('1980-05-04'), now };

test('the window fits the life, and reaches further back than birth only when asked', () => {
  // This is 3 percent of five years of 365 days: 0.03 × 1825.
  const margin = 54.75 * DAY_MS;
  expect(fitWindow(nothing)).toEqual({ viewStart: now - 5 * YEAR_MS - margin, viewEnd: now + margin });
  expect(findBounds(nothing)).toEqual({ viewStart: now - 30 * YEAR_MS, viewEnd: now + 5 * YEAR_MS });

  const fitted = fitWindow(life);
  // Birth is in 1980 and the earliest event in 1950. The first view starts between them, and only
  // the bounds go back beyond 1950.
  expect(fitted.viewStart).toBeLessThan(life.birth!);
  expect(fitted.viewStart).toBeGreaterThan(life.earliest!);
  expect(fitted.viewEnd).toBeGreaterThan(life.latest!);
  expect(findBounds(life).viewStart).toBe(life.earliest! - 10 * YEAR_MS);
});

test('zooming keeps the moment under the pointer, between a week and all there is', () => {
  const bounds = findBounds(life);
  const fitted = fitWindow(life);
  const closer = zoomWindow(fitted, bounds, 0.25, -100);
  const momentAt = (range: typeof fitted) => range.viewStart + 0.25 * spanOf(range);
  // A precision of -2 allows a difference of just under 50 milliseconds, as the timestamps are
  // large and the zoom leaves fractions.
  expect(momentAt(closer)).toBeCloseTo(momentAt(fitted), -2);
  expect(spanOf(closer) / spanOf(fitted)).toBeCloseTo(0.86, 2);
  expect(spanOf(zoomWindow(fitted, bounds, 0.5, -1e5))).toBeCloseTo(7 * DAY_MS, -1);
  expect(zoomWindow(fitted, bounds, 0.5, 1e4)).toEqual(bounds);
  // A window beyond the bounds is moved back at its full length, not cut off.
  expect(clampWindow({ viewStart: bounds.viewEnd, viewEnd: bounds.viewEnd + YEAR_MS }, bounds)).toEqual({
    viewStart: bounds.viewEnd - YEAR_MS,
    viewEnd: bounds.viewEnd,
  });
});

// The first tick may lie before the window: from 1984 to 2020 there is one every five years, 1980
// to 2020, which makes 9. Labels can be rarer than ticks: 2008 to 2020 has 13 yearly ticks, but
// names 2010 and 2015 first.
test.each([
  ['1900-01-01', '2000-01-01', 11, ['1900', '1910']],
  ['1984-01-01', '2020-06-01', 9, ['1980', '1985']],
  ['2008-06-01', '2020-06-01', 13, ['2010', '2015']],
  ['2018-11-15', '2020-03-01', 16, ['2019', '2020']],
  ['2019-03-01', '2019-03-08', 8, ['Mar 1', 'Mar 3']],
])('from %s to %s the axis has %i ticks', (start, end, count, firstLabels) => {
  const ticks = axisTicks({ viewStart: at(start), viewEnd: at(end) });
  const labels = ticks.flatMap(({ label }) => label ?? []);
  expect(ticks).toHaveLength(count);
  expect(labels.slice(0, 2)).toEqual(firstLabels);
});

test('each dot has its words, though many stand close together and at the edge', () => {
  const event = (day: number) =>
    ({
      id: `${day}`,
      content: `Day ${day} at sea`,
      eventDate: `2019-06-${day}`,
      eventPrecision: 'day',
    }) as TimelineEvent;
  const markers = placeMarkers([10, 11, 12, 13, 14, 15].map(event), []);
  const xs = [100, 103, 110, 480, 483, 497];
  const places = markers.map((marker, index) => ({ marker, x: xs[index]!, y: 300 }));
  const labels = placeLabels(places, { axisY: 300, width: 500, height: 600, widthOf });
  expect(labels).toHaveLength(places.length);
  // Those at the edge stand at the left of their dots.
  expect(labels.map(({ isLeft }) => isLeft)).toEqual([false, false, false, true, true, true]);
});

test('busy times are counted by decade, year, month or week, as the zoom allows, and quiet ones keep their dots', () => {
  const quiet = ['1998-06-01', '2005-03-01'];
  // Three events on each day from June 1 to 20.
  const busy = Array.from({ length: 60 }, (_, index) => `2019-06-${(index % 20) + 1}`);
  const years = Array.from({ length: 60 }, () => '2019');
  const events = [...quiet, ...busy, ...years].map((eventDate, index) => ({
    id: `${index}`,
    content: 'Event',
    eventDate,
    eventPrecision: eventDate.length > 4 ? 'day' : 'year',
  })) as TimelineEvent[];
  const markers = placeMarkers(events, []);
  const countAt = (daysInSight: number) => {
    const pixelsPerMs = 800 / (daysInSight * DAY_MS);
    return findBusyPeriods(markers, { pixelsPerMs, textScale: 1, now }).map(
      (period) => `${period.name}: ${period.markers.length}`,
    );
  };
  // At 800 pixels for 100 years, a year is 8 pixels wide, below the 20 it needs, so decades are
  // counted. One of 80 pixels has room for 10 dots: 120 events exceed that, the single quiet ones
  // do not.
  expect(countAt(100 * 365)).toEqual(['2010s: 120']);
  expect(countAt(10 * 365)).toEqual(['2019: 120']);
  // What is only known to the year belongs to none of its months.
  expect(countAt(400)).toEqual(['Jun: 60']);
  // A week is 160 pixels wide here and holds 20 dots, so 21 events are just too many. The weeks
  // before and after have 6 and 12, and stay dots.
  expect(countAt(35)).toEqual(['Jun 3 – Jun 9: 21', 'Jun 10 – Jun 16: 21']);
  // A day is 100 pixels wide, more than the 48 from which nothing is counted.
  expect(countAt(8)).toEqual([]);
});

test('the first events of a year or month are in sight, though it has hardly begun', () => {
  const begun = at('2027-01-03T10:00Z');
  const eventsOn = (count: number) =>
    Array.from({ length: count }, (_, index) => ({
      id: `${index}`,
      content: 'Event',
      eventDate: '2027-01-02',
      eventPrecision: 'day',
    })) as TimelineEvent[];
  const findAt = (count: number, daysInSight: number) => {
    const pixelsPerMs = 1000 / (daysInSight * DAY_MS);
    const periods = findBusyPeriods(placeMarkers(eventsOn(count), []), {
      pixelsPerMs,
      textScale: 1,
      now: begun,
    });
    return periods.map(({ start, end }) => (end - start) * pixelsPerMs);
  };
  // The first scale counts by year, the second by month. The time since January 1 would be about
  // 0.2 and 2.2 pixels, so the least width of 16 applies: room for two dots, which one event does
  // not exceed and 30 do.
  for (const daysInSight of [40 * 365, 3 * 365]) {
    expect(findAt(1, daysInSight)).toEqual([]);
    const [width] = findAt(30, daysInSight);
    expect(width).toBeGreaterThan(8);
  }
});

test('dots without room for their words are counted', () => {
  const places = Array.from({ length: 20 }, (_, index) => ({
    marker: { id: `${index}`, content: 'A long day at sea' } as TimelineMarker,
    x: 300 + index,
    y: 300,
  }));
  const labels = placeLabels(places, { axisY: 300, width: 500, height: 600, widthOf });
  // The label that counts the rest comes last, hence the reversal. Shown and counted dots must add
  // up to 20.
  const [crowd, ...others] = labels.toReversed();
  expect(others.every((label) => !label.crowd)).toBe(true);
  expect(crowd).toMatchObject({ text: `+${20 - others.length} more` });
  expect(crowd?.crowd).toHaveLength(20 - others.length);
});

test('no words are lost in a narrow window, where those of the last years run towards those before', () => {
  const dots = [
    [19, 'Born in Uppsala'],
    [406, 'Moved to Bremen'],
    [418, 'Master in landscape architecture'],
    [433, 'Met Tomasz at the rowing club'],
    [533, 'Emil was born'],
    [636, 'The harbour park won the competition'],
    [645, 'First concert with the new choir'],
    [661, 'Holiday in Bergen'],
  ] as const;
  const places = dots.map(([x, content]) => ({ marker: { content } as TimelineMarker, x, y: 390 }));
  const labels = placeLabels(places, { axisY: 390, width: 688, height: 714, widthOf });
  expect(labels).toHaveLength(dots.length);
  const crossed = labels.filter(({ text, x, y, isLeft }) =>
    labels.some(({ pole }) => {
      // Reckons 6 pixels a letter, less than the 6.8 used for placing, so that words which merely
      // come near a pole do not count as crossed.
      const [start, end] = isLeft ? [x - text.length * 6, x] : [x, x + text.length * 6];
      // The comparisons are strict, so a pole exactly where the words begin or end does not cross
      // them.
      return pole!.x > start && pole!.x < end && pole!.top < y && pole!.bottom > y;
    }),
  );
  expect(crossed).toEqual([]);
});
