/*
 * Picks the kind of insight for a day by its place in the year, and holds the text that describes
 * each kind. The five kinds of the rotation follow one another from day to day; the sixth is left
 * for callers to choose.
 */
import { DAY_MS } from '#shared/values/durations.js';

/** The daily rotation, in its order. */
const FLAVORS = ['pattern', 'throwback', 'connection', 'values', 'question'] as const;

/** What kind of thought an insight is. Only a day with an anniversary gives `onthisday`. */
export type InsightFlavor = (typeof FLAVORS)[number] | 'onthisday';

/**
 * The type demands a text for each flavor, so a kind added to the rotation does not compile until
 * it is described here.
 */
export const FLAVOR_DESCRIPTIONS: Record<InsightFlavor, string> = {
  pattern:
    'PATTERN — surface a thread that recurs in the user\'s data, and say what recurs and where. Example: "Since March you have come back to the unfinished boat four times, always after a week of meetings."',
  throwback:
    'THROWBACK — connect a moment of the past with the present by a temporal hook. It needs a dated anchor from the sample. Example: "Two years ago in October you wrote that you would never manage people; this spring you hired three."',
  connection:
    'CONNECTION — link two threads of the user\'s life that seem unrelated. Example: "The patience you describe in your notes on sourdough from May is the one you ask of your team this month."',
  values:
    'VALUES — name a principle that carries weight: one that shows up repeatedly, across several contexts. Example: "In the lease, the book and the job offer of 2024 you made the same choice: less money, more say."',
  question:
    'QUESTION — end with an open question back to the user, grounded in the pattern. Example: "You have planned the trip to the coast every summer since 2021. What is it that you expect to find there?"',
  onthisday:
    'ON THIS DAY — anchor on an entry that carries its years-ago hook: a moment from this exact date in a prior year, or an anniversary on the timeline that falls in this month. Lead with the real elapsed time ("N years ago today, you…"; where the date is only a month, nobody knows the day: "N years ago this month, you…") and connect it to the present. Prefer the entry that lies back longest or resonates most.',
};

/** 1 on 1 January. Reckoned without hours, of which some days have one more or less. */
function dayOfYear(date: Date): number {
  // Year, month and day are those of the local calendar, so the flavor changes at the user's own
  // midnight.
  const year = date.getFullYear();
  // Day 0 of January is 31 December of the year before, which makes 1 January count as 1.
  return (Date.UTC(year, date.getMonth(), date.getDate()) - Date.UTC(year, 0, 0)) / DAY_MS;
}

/**
 * The same day gives the same flavor however often it is asked. 5 January is 5 % 5 = 0, `pattern`;
 * 10 February is day 41, and 41 % 5 = 1 gives `throwback`. The remainder stays within the list,
 * and `onthisday` does not come from here.
 */
export function pickFlavorForToday(now: Date): InsightFlavor {
  return FLAVORS[dayOfYear(now) % FLAVORS.length]!;
}
