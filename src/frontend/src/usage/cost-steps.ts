import { createDateFormat } from '#lib/words/create-date-format.js';
import type { UsageDay, UsagePeriod } from '#shared/models/usage.js';
import { DAY_MS } from '#shared/values/durations.js';
import { localDay, toDate } from '#shared/values/local-day.js';

/** What one bar of the chart stands for: a day, or in long times a month. */
export type CostStep = { label: string; calls: number; cost: number };

const LEAST_DAYS: Record<UsagePeriod, number> = { today: 1, '7d': 7, '30d': 30, all: 1 };
/** More days than these would be bars too thin to point at. */
const MOST_DAYS = 62;

const asDay = createDateFormat({ month: 'short', day: 'numeric' });
const asMonth = createDateFormat({ month: 'short', year: 'numeric' });

/** All days or months of a period, also those without a call: the gaps tell as much as the bars. */
export function listCostSteps(byDay: readonly UsageDay[], period: UsagePeriod, nowMs: number): CostStep[] {
  const first = byDay[0]?.day;
  if (!first) return [];
  const today = noonOf(new Date(nowMs));
  // The last seven times 24 hours have begun in the middle of an eighth day.
  const dayCount = Math.max(LEAST_DAYS[period], countDays(first, today));
  if (dayCount > MOST_DAYS) return listMonths(byDay, first, today);
  const known = new Map(byDay.map((day) => [day.day, day]));
  return Array.from({ length: dayCount }, (_, index) => {
    const date = new Date(today);
    date.setDate(date.getDate() - (dayCount - 1 - index));
    const { calls = 0, cost = 0 } = known.get(localDay(date)) ?? {};
    return { label: asDay(date), calls, cost };
  });
}

function listMonths(byDay: readonly UsageDay[], first: string, today: Date): CostStep[] {
  const steps: CostStep[] = [];
  for (const month = toDate(first.slice(0, 7)); month <= today; ) {
    const days = byDay.filter(({ day }) => day.startsWith(localDay(month).slice(0, 7)));
    steps.push({
      label: asMonth(month),
      calls: days.reduce((sum, { calls }) => sum + calls, 0),
      cost: days.reduce((sum, { cost }) => sum + cost, 0),
    });
    month.setMonth(month.getMonth() + 1);
  }
  return steps;
}

function countDays(first: string, today: Date): number {
  return Math.round((today.getTime() - noonOf(toDate(first)).getTime()) / DAY_MS) + 1;
}

/** At noon no change of the clocks makes another day of it. */
function noonOf(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate(), 12);
}
