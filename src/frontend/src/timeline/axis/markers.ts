import { toTypedPreview } from '#shared/markdown/plain-text.js';
import { EVENT_PRECISIONS, type TimelineEvent, type TimelineKeystone } from '#shared/profile/timeline.js';
import { formatEventDate } from '../event-date.js';
import { eventDateSpan, eventTimestamp } from '../event-time.js';

export const TIMELINE_EVENT_COLOR = '#22d3ee';
export const TIMELINE_KEYSTONE_COLOR = '#fbbf24';

export type TimelineSelection = { kind: 'event' | 'keystone'; id: string };

/** Something dated, with its place on the axis. */
export type TimelineMarker = TimelineSelection & {
  content: string;
  /** Its date in words. */
  when: string;
  color: string;
  time: number;
  /** From where to where its date reaches. */
  span: [start: number, end: number];
  /** What shares a date is stacked; 0 lies nearest to the axis. */
  stackIndex: number;
};

/** All that has a date, in the order of time. */
export function placeMarkers(
  events: readonly TimelineEvent[],
  keystones: readonly TimelineKeystone[],
): TimelineMarker[] {
  return [
    ...stack('keystone', keystones, () => TIMELINE_KEYSTONE_COLOR),
    ...stack('event', events, ({ color }) => color || TIMELINE_EVENT_COLOR),
  ].sort((a, b) => a.time - b.time);
}

type Item = { id: string; content: string; eventDate: string | null; eventPrecision: string | null };

function stack<Entry extends Item>(
  kind: TimelineMarker['kind'],
  items: readonly Entry[],
  colorOf: (item: Entry) => string,
): TimelineMarker[] {
  const heights = new Map<string, number>();
  return [...items]
    .sort((a, b) => a.id.localeCompare(b.id))
    .flatMap((item) => {
      const { id, content, eventDate } = item;
      const precision = EVENT_PRECISIONS.find((each) => each === item.eventPrecision);
      if (!eventDate || !precision) return [];
      const time = eventTimestamp(eventDate, precision);
      // Models write keystones' dates too. One that cannot be read must not spoil the axis for all others.
      if (Number.isNaN(time)) return [];
      const key = `${eventDate}|${precision}`;
      const stackIndex = heights.get(key) ?? 0;
      heights.set(key, stackIndex + 1);
      const span = eventDateSpan(eventDate, precision);
      const when = formatEventDate(eventDate, precision);
      return [
        { kind, id, content: toTypedPreview(content), when, color: colorOf(item), time, span, stackIndex },
      ];
    });
}

export function isSame(a: TimelineSelection | null, b: TimelineSelection | null): boolean {
  return a !== null && b !== null && a.kind === b.kind && a.id === b.id;
}

/** A keystone that was made of an event tells nothing new beside it. */
export function isPromotedTwin(
  { kind, content, when }: TimelineMarker,
  markers: readonly TimelineMarker[],
): boolean {
  const isTwin = (other: TimelineMarker) =>
    other.kind === 'event' && other.content === content && other.when === when;
  return kind === 'keystone' && markers.some(isTwin);
}

export function domIdOf({ kind, id }: TimelineSelection): string {
  return `${kind}-${id}`;
}
