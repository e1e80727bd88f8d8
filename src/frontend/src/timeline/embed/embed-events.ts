import { safeHttpUrl } from '#lib/words/web-address.js';
import type { EventPrecision, TimelineEvent } from '#shared/profile/timeline.js';

/** What a timeline tells of an event outside of Kestrelbay: nothing of where it comes from. */
export type EmbedEvent = {
  content: string;
  eventDate: string;
  eventPrecision: EventPrecision;
  color: string | null;
  referenceUrl: string | null;
};

/** Events without a date have no place on a timeline. */
export function toEmbedEvents(events: readonly (Partial<TimelineEvent> | null | undefined)[]): EmbedEvent[] {
  return events.flatMap((event) => {
    if (!event?.eventDate || !event.eventPrecision) return [];
    const { content, eventDate, eventPrecision, color, referenceUrl } = event;
    return [
      {
        content: String(content ?? ''),
        eventDate,
        eventPrecision,
        color: color ?? null,
        referenceUrl: safeHttpUrl(referenceUrl),
      },
    ];
  });
}
