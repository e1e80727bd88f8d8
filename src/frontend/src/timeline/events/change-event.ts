import type { TimelineEvent } from '../../../../shared/timeline.js';
import { sendJson } from '../../lib/api.js';
import { confirm } from '../../lib/confirm.js';
import { showToast } from '../../lib/toast.js';
import { raise } from '../../lib/window-events.js';
import { reasonOf } from '../refusals.js';
import { reloadTimeline } from '../use-timeline.js';

/** Asks first, and answers whether the event is gone. The question stays open when the server refuses. */
export async function deleteTimelineEvent({ id, content }: TimelineEvent): Promise<boolean> {
  const isDeleted = await confirm({
    title: 'Delete this timeline event?',
    message: content,
    confirmLabel: 'Delete',
    isDestructive: true,
    work: () => sendJson('DELETE', `/api/timeline/events/${id}`),
  });
  if (!isDeleted) return false;
  showToast('Event deleted', 2500, 'success');
  void reloadTimeline();
  return true;
}

/** Makes a keystone of an event, and answers whether there is one now. */
export async function promoteTimelineEvent({ id }: TimelineEvent): Promise<boolean> {
  try {
    await sendJson('POST', `/api/timeline/events/${id}/promote`);
  } catch (error) {
    const reason = reasonOf(error, '');
    showToast(`Promote failed${reason && `: ${reason}`}`, 5000, 'error');
    return false;
  }
  showToast('Promoted to keystone', 2500, 'success');
  void reloadTimeline();
  raise('kestrelbay:keystone-updated');
  return true;
}
