import { sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import type { TimelineEvent } from '#shared/profile/timeline.js';
import { loadEvents, reloadTimeline } from '../use-timeline.js';
import { newestId } from './newest-id.js';

/** Asks first, and answers whether the event is gone. The question stays open when the server refuses. */
export async function deleteTimelineEvent({ id, content }: TimelineEvent): Promise<boolean> {
  const isDeleted = await confirm({
    title: 'Delete this timeline event?',
    message: content,
    confirmLabel: 'Delete',
    isDestructive: true,
    work: async () => {
      const { events } = await loadEvents();
      const isThere = events.some((event) => event.id === newestId(id));
      // The server says yes to any id, and the user would take for deleted what is still there.
      if (!isThere) throw new Error('It was changed or deleted elsewhere. Look at the timeline again.');
      await sendJson('DELETE', `/api/timeline/events/${newestId(id)}`);
    },
  });
  if (!isDeleted) return false;
  showToast('Event deleted', 2500, 'success');
  await reloadTimeline();
  return true;
}

/** Makes a keystone of an event, and answers whether there is one now. */
export function promoteTimelineEvent({ id }: TimelineEvent): Promise<boolean> {
  return attempt('Promote failed', async () => {
    await sendJson('POST', `/api/timeline/events/${newestId(id)}/promote`);
    showToast('Promoted to keystone', 2500, 'success');
    await reloadTimeline();
    raise('kestrelbay:keystone-updated');
  });
}
