import { DAY_MS } from '#shared/values/durations.js';

/** Their dates have forms of their own. Of two that write one day alike and mean different ones, only one is here. */
const LANGUAGES =
  'en en-GB de fr es es-419 pt pt-PT it nl ru ja ko zh-CN zh-TW zh-HK tr pl uk cs sv da nb fi el he ar hi hu ro bg sk sl sr th vi id ms ca et lv lt fa fil bn';

/** There are no older activities. */
const FIRST_DAY = Date.UTC(2023, 0, 1);

let days: ReadonlyMap<string, number> | undefined;

/** The start of the day that a text names in any language, as if it were in UTC; nothing for what is no date. */
export function findWrittenDay(text: string): number | undefined {
  days ??= writeDays();
  const key = toKey(text);
  // Some put a word between the date and the time: "2 oct. 2026 à".
  return days.get(key) ?? days.get(key.replace(/ \p{L}+$/u, ''));
}

/** Takes a third of a second: names of months alone would not tell in which order a date stands. */
function writeDays(): ReadonlyMap<string, number> {
  const written = new Map<string, number>();
  const end = Date.now() + 366 * DAY_MS;
  for (const language of LANGUAGES.split(' ')) {
    const format = new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeZone: 'UTC' });
    for (let day = FIRST_DAY; day < end; day += DAY_MS) written.set(toKey(format.format(day)), day);
  }
  return written;
}

/** Dots and blanks differ from one version of a language's rules to the next, and so do leading zeros. */
function toKey(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .replace(/(?<!\d)0+(?=\d)/g, '')
    .trim();
}
