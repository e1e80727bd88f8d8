import type { CronCheck } from '#shared/plans/scheduled-tasks.js';
import { HOUR_MS, MINUTE_MS } from '#shared/values/durations.js';
import { errorMessage } from '#shared/values/unknown-values.js';

type ParsedCron = {
  minute: Set<number>;
  hour: Set<number>;
  dayOfMonth: Set<number>;
  month: Set<number>;
  /** Sunday is 0. */
  dayOfWeek: Set<number>;
  raw: string;
};

type Range = { min: number; max: number };
/** What a clock on the wall shows, and the calendar beside it. */
type WallTime = { year: number; month: number; day: number; weekday: number; hour: number; minute: number };

const MINUTES = { min: 0, max: 59 };
const HOURS = { min: 0, max: 23 };
const DAYS_OF_MONTH = { min: 1, max: 31 };
const MONTHS = { min: 1, max: 12 };
const DAYS_OF_WEEK = { min: 0, max: 6 };
const WEEKDAYS = ['Sundays', 'Mondays', 'Tuesdays', 'Wednesdays', 'Thursdays', 'Fridays', 'Saturdays'];

/** Throws on anything but five valid fields, with words for whoever wrote them. */
export function parseCron(expression: unknown): ParsedCron {
  if (typeof expression !== 'string') throw new Error('cron expression must be a string');
  const raw = expression.trim();
  const fields = raw.split(/\s+/);
  if (fields.length !== 5) {
    throw new Error(`cron expression must have 5 fields (minute hour dom month dow), got ${fields.length}`);
  }
  const [minute, hour, dayOfMonth, month, dayOfWeek] = fields as [string, string, string, string, string];
  return {
    minute: parseField(minute, MINUTES),
    hour: parseField(hour, HOURS),
    dayOfMonth: parseField(dayOfMonth, DAYS_OF_MONTH),
    month: parseField(month, MONTHS),
    dayOfWeek: parseField(dayOfWeek, DAYS_OF_WEEK),
    raw,
  };
}

export function validateCron(expression: unknown): CronCheck {
  try {
    parseCron(expression);
    return { valid: true };
  } catch (error) {
    return { valid: false, error: errorMessage(error) };
  }
}

/**
 * Whether the schedule names this minute of the user's own time. In the nights when clocks are changed, a time of day comes
 * once as well: where it is shown twice the first time counts, and one that is passed over comes as much later.
 */
export function matchesCron(cron: ParsedCron, time = new Date()): boolean {
  const shown = readWallTime(time, time.getTimezoneOffset());
  // What runs in every hour goes on through the night as through the day.
  if (cron.hour.size > HOURS.max) return matchesTime(cron, shown);
  const earlierOffset = new Date(time.getTime() - HOUR_MS).getTimezoneOffset();
  return [shown, readWallTime(time, earlierOffset)].some(
    (wallTime) => matchesTime(cron, wallTime) && isMeantBy(wallTime, time),
  );
}

function readWallTime(time: Date, offsetMinutes: number): WallTime {
  const wall = new Date(time.getTime() - offsetMinutes * MINUTE_MS);
  return {
    year: wall.getUTCFullYear(),
    month: wall.getUTCMonth() + 1,
    day: wall.getUTCDate(),
    weekday: wall.getUTCDay(),
    hour: wall.getUTCHours(),
    minute: wall.getUTCMinutes(),
  };
}

function isMeantBy({ year, month, day, hour, minute }: WallTime, time: Date): boolean {
  const meantMs = new Date(year, month - 1, day, hour, minute).getTime();
  return Math.floor(time.getTime() / MINUTE_MS) === meantMs / MINUTE_MS;
}

function matchesTime(cron: ParsedCron, time: WallTime): boolean {
  return (
    cron.minute.has(time.minute) &&
    cron.hour.has(time.hour) &&
    cron.month.has(time.month) &&
    matchesDay(cron, time)
  );
}

/** In words for the common schedules, otherwise the expression itself. Does not check it. */
export function describeCron(expression: unknown): string {
  const raw = String(expression ?? '').trim();
  const shape = raw.split(/\s+/).join(' ');
  const timed = /^(\d+) (\d+) (\*|\d+) \* (\*|1-5|[0-6](?:,[0-6])*)$/.exec(shape);
  if (timed) {
    const [, minute, hour, dayOfMonth = '*', weekdays = '*'] = timed;
    const days = dayOfMonth === '*' ? describeWeekdays(weekdays) : `Monthly on day ${dayOfMonth}`;
    if (dayOfMonth === '*' || weekdays === '*') return `${days} at ${twoDigits(hour)}:${twoDigits(minute)}`;
  }
  if (shape === '* * * * *') return 'Every minute';
  const minutes = /^\*\/(\d+) \* \* \* \*$/.exec(shape);
  if (minutes) return `Every ${minutes[1]} minutes`;
  const hours = /^0 \*\/(\d+) \* \* \*$/.exec(shape);
  if (hours) return `Every ${hours[1]} hours`;
  const hourly = /^(\d+) \* \* \* \*$/.exec(shape);
  return hourly ? `Hourly at :${twoDigits(hourly[1])}` : raw;
}

function describeWeekdays(days: string): string {
  if (days === '*') return 'Daily';
  if (days === '1-5') return 'Weekdays';
  return days
    .split(',')
    .map((day) => WEEKDAYS[Number(day)])
    .join(', ');
}

function parseField(field: string, range: Range): Set<number> {
  const pieces = field.split(',').filter(Boolean);
  return new Set(pieces.flatMap((piece) => parsePiece(piece, range)));
}

/** A single number with a step stands for that number alone. */
function parsePiece(piece: string, range: Range): number[] {
  const slash = piece.indexOf('/');
  const step = slash < 0 ? 1 : readNumber(piece.slice(slash + 1));
  if (!step) throw new Error(`invalid step in cron field: ${piece}`);
  const [low, high] = readBounds(piece, slash < 0 ? piece : piece.slice(0, slash), range);
  if (low < range.min || high > range.max || low > high) {
    throw new Error(`cron field value out of range [${range.min}-${range.max}]: ${piece}`);
  }
  return Array.from({ length: Math.floor((high - low) / step) + 1 }, (_, index) => low + index * step);
}

function readBounds(piece: string, bounds: string, { min, max }: Range): [low: number, high: number] {
  if (bounds === '*') return [min, max];
  const numbers = bounds.split('-').map(readNumber);
  const low = numbers[0];
  const high = numbers.at(-1);
  if (low === undefined || high === undefined || numbers.length > 2) {
    throw new Error(`invalid ${numbers.length > 1 ? 'range' : 'value'} in cron field: ${piece}`);
  }
  return [low, high];
}

function readNumber(text: string): number | undefined {
  return /^\d+$/.test(text) ? Number(text) : undefined;
}

/** Where a schedule names days of the month and of the week, either of them is enough. */
function matchesDay({ dayOfMonth, dayOfWeek }: ParsedCron, time: WallTime): boolean {
  const isDayOfMonth = dayOfMonth.has(time.day);
  const isDayOfWeek = dayOfWeek.has(time.weekday);
  const namesBoth = dayOfMonth.size < DAYS_OF_MONTH.max && dayOfWeek.size <= DAYS_OF_WEEK.max;
  return namesBoth ? isDayOfMonth || isDayOfWeek : isDayOfMonth && isDayOfWeek;
}

function twoDigits(text = ''): string {
  return text.padStart(2, '0');
}
