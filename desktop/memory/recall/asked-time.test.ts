/*
 * Asks questions in several languages at one fixed moment and compares the span found with a
 * written "from - to". The table covers relative days, counted times, weekdays, months, seasons
 * and full dates, with `undefined` where no past time is asked about. A weekday alone does not
 * decide that: "Was ist am Freitag?" yields nothing, while "Was ist am Freitag passiert?" yields
 * the last Friday. The time zone matters throughout, since days begin at local midnight.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { localMinute } from '#shared/values/local-day.js';
import { findAskedTime } from './asked-time.js';

// Without this, the zone that a test stubs would still hold for the tests after it.
afterEach(() => vi.unstubAllEnvs());

/** As "from - to", by the user's clock. */
function ask(question: string, now: string): string | undefined {
  // A date-time without an offset is read as local time, so 23:30 is late evening on the user's
  // clock.
  const span = findAskedTime(question, new Date(now));
  // Midnight is dropped, so whole days read as bare dates, while "last night" keeps its 17:00 and
  // 06:00. The second date is the first moment outside: yesterday ends at "2026-05-20".
  return span && [span.from, span.to].map((time) => localMinute(time).replace(' 00:00', '')).join(' - ');
}

// A Wednesday, late at night.
test.each([
  ['What did I tell you yesterday?', '2026-05-19 - 2026-05-20'],
  ['What did we plan the day before yesterday?', '2026-05-18 - 2026-05-19'],
  ['Was habe ich vorgestern gesagt?', '2026-05-18 - 2026-05-19'],
  ['Where did I park two days ago?', '2026-05-18 - 2026-05-19'],
  ["Qu'est-ce que j'ai perdu il y a trois jours ?", '2026-05-17 - 2026-05-18'],
  ['The film of a few days ago?', '2026-05-14 - 2026-05-19'],
  ['What did I dream last night?', '2026-05-19 17:00 - 2026-05-20 06:00'],
  ['Where did we eat last weekend?', '2026-05-16 - 2026-05-18'],
  ['Wo waren wir letztes Wochenende?', '2026-05-16 - 2026-05-18'],
  ['What did I say on Tuesday?', '2026-05-19 - 2026-05-20'],
  ['Was war am Mittwoch?', '2026-05-13 - 2026-05-14'],
  ['What did we plan for next Tuesday?', undefined],
  ['Her lessons have moved to Thursday. Who drives?', undefined],
  ['Was kam in der vergangenen Woche?', '2026-05-11 - 2026-05-18'],
  ["Qu'est-ce que j'ai planté l'année dernière ?", '2025-01-01 - 2026-01-01'],
  ['What did I write on 2026-03-14?', '2026-03-14 - 2026-03-15'],
  ['What did I plant in March?', '2026-03-01 - 2026-04-01'],
  ['What grew last summer?', '2025-06-01 - 2025-09-01'],
  ['What did I tell you this morning?', '2026-05-20 - 2026-05-21'],
  ['What should I cook today?', undefined],
  ['Was haben wir diese Woche beschlossen?', '2026-05-18 - 2026-05-25'],
  ['What did we plan the week before last?', '2026-05-04 - 2026-05-11'],
  ['What did we cook at the weekend?', '2026-05-16 - 2026-05-18'],
  ['What did I dream two nights ago?', '2026-05-18 - 2026-05-19'],
  ['What have I told you in the last three days?', '2026-05-17 - 2026-05-20 23:30'],
  ['What did I sow on March 3rd?', '2026-03-03 - 2026-03-04'],
  ['Was war am 14.3.2025?', '2025-03-14 - 2025-03-15'],
  ['How do I bake bread?', undefined],
  ['Was ist am Freitag?', undefined],
  ['Was will ich am Freitag kochen?', undefined],
  ['Was habe ich am Freitag für Termine?', undefined],
  ['Habe ich am Freitag Unterricht?', undefined],
  ['Mit wem habe ich am Freitag telefoniert?', '2026-05-15 - 2026-05-16'],
  ['What happened on Friday?', '2026-05-15 - 2026-05-16'],
  ['Was hat der Arzt am Freitag gesagt?', '2026-05-15 - 2026-05-16'],
  ['Was ist am Freitag passiert?', '2026-05-15 - 2026-05-16'],
  ['Was machen wir am Wochenende?', undefined],
  ['Was koche ich heute?', undefined],
  ['Was mache ich heute Nacht?', undefined],
  ['Wo gibt es hier gutes Brot?', undefined],
  ['Was mache ich im letzten Fall?', undefined],
  ['Wat was er op vrijdag?', '2026-05-15 - 2026-05-16'],
  ['Où ai-je garé la voiture hier ?', '2026-05-19 - 2026-05-20'],
  ['Ai-je un rendez-vous vendredi ?', undefined],
  ["Qu'est-ce que j'ai rêvé cette nuit ?", '2026-05-19 17:00 - 2026-05-20 06:00'],
  ["Qu'est-ce que j'ai planté il y a un an ?", '2025-02-19 17:30 - 2025-08-18 17:30'],
  ['Cosa ho venerdì?', undefined],
  ['Cosa ho detto venerdì?', '2026-05-15 - 2026-05-16'],
])('%s', (question, span) => {
  // Counted years are loose: "il y a un an" goes back 365.25 days, give or take 90, so from 455.25
  // to 275.25 days before now. "A few days ago" means two to six whole days, from the 14th up to
  // the start of the 19th.
  expect(ask(question, '2026-05-20T23:30')).toBe(span);
});

test('below the equator, the last summer was at the turn of the year', () => {
  // Has to come before `ask`, which reads the clock in this zone.
  vi.stubEnv('TZ', 'Pacific/Auckland');
  expect(ask('What grew last summer?', '2026-05-20T23:30')).toBe('2025-12-01 - 2026-03-01');
  // In May the winter of 2026 has not begun, so the one of 2025 is the last.
  expect(ask('What grew last winter?', '2026-05-20T23:30')).toBe('2025-06-01 - 2025-09-01');
});
