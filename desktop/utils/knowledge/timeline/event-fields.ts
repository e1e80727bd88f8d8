import { EVENT_PRECISIONS, type EventPrecision, type SourceReference } from '#shared/profile/timeline.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';

export type EventDate = { eventDate: string; eventPrecision: EventPrecision };

const DATE_SHAPES: Record<EventPrecision, [shape: RegExp, name: string]> = {
  year: [/^\d{4}$/, 'YYYY'],
  month: [/^\d{4}-\d\d$/, 'YYYY-MM'],
  day: [/^\d{4}-\d\d-\d\d$/, 'YYYY-MM-DD'],
};

const COLOR = /^(?:#[\da-f]{3,8}|[a-z]+|(?:rgb|hsl|hwb|(?:ok)?lab|(?:ok)?lch)a?\([\w\s.,%/+-]*\))$/i;

const SOURCE_FIELDS = ['id', 'domain', 'pageId', 'projectId', 'path'] as const;

/** What is wrong with a date, for the user to read; null when it has the shape that its precision asks for. */
export function validateEventDate(date: unknown, precision: unknown): string | null {
  if (typeof date !== 'string') return 'eventDate must be a string';
  const known = EVENT_PRECISIONS.find((each) => each === precision);
  if (!known) return 'eventPrecision must be day, month, or year';
  const [shape, name] = DATE_SHAPES[known];
  return shape.test(date) ? null : `${known} precision requires ${name}`;
}

/** Whether an event may lie between two dates, each as precise as its writer liked: a year holds all its days. */
export function isInRange(date: string | null, from: string, to: string): boolean {
  return Boolean(date) && date! >= from.slice(0, date!.length) && (!to || date!.slice(0, to.length) <= to);
}

export function sanitizeSources(value: unknown): SourceReference[] {
  return listOf(value)
    .filter(isRecord)
    .filter(({ kind }) => typeof kind === 'string')
    .map((source) => {
      const fields = SOURCE_FIELDS.filter((name) => source[name]).map((name) => [name, String(source[name])]);
      return { kind: textOf(source.kind), ...Object.fromEntries(fields) };
    });
}

/** Null for all that is no colour: from an address such as `url(https://…)`, whatever shows it would load a picture. */
export function normalizeColor(value: unknown): string | null {
  const text = textOf(value).trim();
  return COLOR.test(text) ? text : null;
}

/** Null for all that is no web address: the interface shows it as a link, where a script would run. */
export function normalizeReferenceUrl(value: unknown): string | null {
  const text = textOf(value).trim();
  // Such as "mailto:ann@example.org", but not "localhost:8080".
  const isOther = /^[a-z][a-z\d+-]*:(?!\/\/|\d)/i.test(text);
  if (!text || isOther) return null;
  try {
    const url = new URL(/^[a-z][a-z\d+.-]*:\/\//i.test(text) ? text : `https://${text}`);
    return ['http:', 'https:'].includes(url.protocol) ? url.href : null;
  } catch {
    return null;
  }
}
