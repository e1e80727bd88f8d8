import { sendJson } from '#lib/server/api.js';
import { showToast } from '#lib/window/toast.js';
import type { TimelineEvent, TimelineEventAnswer, TimelineEventRequest } from '#shared/profile/timeline.js';
import { reloadTimeline } from '../use-timeline.js';
import { newestId } from './newest-id.js';

type EventPayload = Pick<TimelineEventRequest, 'content' | 'eventDate' | 'eventPrecision' | 'referenceUrl'>;

/**
 * Adds an event, or changes the one that is given, and shows it: a changed event has another id, and nobody may click on the
 * old one. Rejects with what went wrong.
 */
export async function saveTimelineEvent(
  payload: Partial<EventPayload>,
  edited?: TimelineEvent,
): Promise<void> {
  const { event } = await (edited
    ? sendJson<TimelineEventAnswer>('PATCH', `/api/timeline/events/${newestId(edited.id)}`, payload)
    : sendJson<TimelineEventAnswer>('POST', '/api/timeline/events', payload));
  showToast(edited ? 'Event updated' : 'Event added', 2500, 'success');
  if (payload.referenceUrl && !event.referenceUrl) {
    showToast('The reference link was left out: it is no web address.', 5000, 'error');
  }
  await reloadTimeline();
}
