import { sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import type { TimelineEvent } from '#shared/profile/timeline.js';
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
  await reloadTimeline();
  return true;
}

/** Makes a keystone of an event, and answers whether there is one now. */
export function promoteTimelineEvent({ id }: TimelineEvent): Promise<boolean> {
  return attempt('Promote failed', async () => {
    await sendJson('POST', `/api/timeline/events/${id}/promote`);
    showToast('Promoted to keystone', 2500, 'success');
    await reloadTimeline();
    raise('kestrelbay:keystone-updated');
  });
}
