import type {
  TimelineEvent,
  TimelineEventAnswer,
  TimelineEventRequest,
} from '../../../../shared/timeline.js';
import { sendJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import { reasonOf } from '../refusals.js';
import { reloadTimeline } from '../use-timeline.js';

export type EventPayload = Pick<
  TimelineEventRequest,
  'content' | 'eventDate' | 'eventPrecision' | 'referenceUrl'
>;

const LONGEST_REASON = 120;

/** Adds an event, or changes the one that is given. Tells how it went and answers whether it is saved. */
export async function saveTimelineEvent(payload: EventPayload, edited?: TimelineEvent): Promise<boolean> {
  try {
    const { event } = await (edited
      ? sendJson<TimelineEventAnswer>('PATCH', `/api/timeline/events/${edited.id}`, payload)
      : sendJson<TimelineEventAnswer>('POST', '/api/timeline/events', payload));
    showToast(edited ? 'Event updated' : 'Event added', 2500, 'success');
    if (payload.referenceUrl && !event.referenceUrl) {
      showToast('The reference link was left out: it is no web address.', 5000, 'error');
    }
  } catch (error) {
    const reason = reasonOf(error, 'the server gave no reason').slice(0, LONGEST_REASON);
    showToast(`Save failed: ${reason}`, 5000, 'error');
    return false;
  }
  void reloadTimeline();
  return true;
}
