import { randomUUID } from 'node:crypto';
import { createWorkQueue } from '#base/files/work-queue.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import type { TimelineEvent, TimelineKeystone, TimelineListing } from '#shared/profile/timeline.js';
import { READ_OUTSIDE } from '#store/imports/imported.js';
import { pickTold, runAs } from '#store/privacy/audience.js';
import { listMarks } from '#store/privacy/marked-record.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import { Refusal } from '../../system/http/refusal.js';
import { listOutsideSources } from '../../tools/consent/outside-texts.js';
import { putFirst } from '../keystones/change-keystones.js';
import type { Keystone } from '../keystones/keystone.js';
import { hashText, hydrateDefaults, readIndex, updateIndex } from '../keystones/keystone-index.js';
import { OWNER } from '../keystones/review-keystones.js';
import { decodeEventFromMemory, encodeEvent, isTimelineEvent, type NewEvent } from './event-memory.js';

export type Timeline = ReturnType<typeof createTimeline>;

export type TimelineServices = Pick<RouteContext, 'memoryManager' | 'getKeystoneBaseDir' | 'debugLog'>;

/** The events of the user's life. Each is a memory, so that chats know of it as well. */
export function createTimeline({ memoryManager, getKeystoneBaseDir, debugLog }: TimelineServices) {
  /** The second of two changes of an event finds that its id is gone, where both would leave an event each. */
  const changes = createWorkQueue();

  async function readEvents(): Promise<StoredEntry[]> {
    return filterInSlices(await memoryManager.getMemories(), isTimelineEvent, { pauseMs: 0 });
  }

  async function listEvents(): Promise<TimelineEvent[]> {
    return (await readEvents()).map(decodeEventFromMemory);
  }

  async function listEventsAndDatedKeystones(): Promise<TimelineListing> {
    const entries = await readEvents();
    const shared = new Set(await runAs('outside', () => pickTold(memoryManager.baseMemoryPath, entries)));
    const events = entries.map((entry) => ({
      ...decodeEventFromMemory(entry),
      ...(!shared.has(entry) && { isPrivate: true }),
    }));
    const { approved = [] } = await readIndex(getKeystoneBaseDir()).catch(() => {
      debugLog('[Timeline] the keystones cannot be read');
      return { approved: [] };
    });
    return { events, keystones: approved.flatMap(shapeKeystone) };
  }

  async function addEvent(event: NewEvent): Promise<TimelineEvent> {
    const origin = listOutsideSources().length > 0 ? [READ_OUTSIDE] : [];
    const tags = [...(event.tags ?? []), ...origin];
    return decodeEventFromMemory(await memoryManager.addMemory(encodeEvent({ ...event, tags })));
  }

  /** `change` gets the event as it is and answers what is to take its place; what it throws leaves it as it is. */
  function editEvent(id: string, change: (event: TimelineEvent) => NewEvent): Promise<TimelineEvent> {
    return changes.run(id, async () => {
      const event = await requireEvent(id);
      const changed = await replaceEvent(event, change(event));
      await correctKeystone(event, changed);
      return changed;
    });
  }

  /** Chats would go on to be told what was wrong. Words that the user has given the keystone since stay. */
  async function correctKeystone(old: TimelineEvent, event: TimelineEvent): Promise<void> {
    if (!old.keystoneId) return;
    await updateIndex(getKeystoneBaseDir(), ({ approved = [] }) => {
      const keystone = approved.find(({ id }) => id === old.keystoneId);
      if (!keystone) return;
      const { content, eventDate, eventPrecision } = event;
      if (keystone.content === old.content) Object.assign(keystone, { content, hash: hashText(content) });
      Object.assign(keystone, { eventDate, eventPrecision });
    });
  }

  /** Answers whether there was such an event. Other memories stay. */
  function deleteEvent(id: string): Promise<boolean> {
    return changes.run(id, async () => {
      const isThere = (await listEvents()).some((event) => event.id === id);
      // Memos and insights quote events.
      return isThere && (await memoryManager.forgetEntries([id])) > 0;
    });
  }

  /** Makes a keystone of an event, once, which all chats are told from then on. */
  function promoteEvent(id: string, choice: Pick<Keystone, 'category' | 'importance'>) {
    return changes.run(id, async () => {
      const event = await requireEvent(id);
      if (event.keystoneId) throw new Refusal(400, 'already promoted');
      const keystone = { ...createKeystone(event), ...choice };
      await updateIndex(getKeystoneBaseDir(), (index) => {
        index.approved = putFirst(index.approved, keystone);
      });
      return { keystone, event: await replaceEvent(event, { ...event, keystoneId: keystone.id }) };
    });
  }

  async function requireEvent(id: string): Promise<TimelineEvent> {
    const event = (await listEvents()).find((each) => each.id === id);
    if (!event) throw new Refusal(404, 'event not found');
    return event;
  }

  /** A failure on the way leaves the old event, or both. */
  async function replaceEvent(old: TimelineEvent, event: NewEvent): Promise<TimelineEvent> {
    const added = await addEvent(event);
    // The store answers a memory that it holds already instead of adding it again.
    if (added.id !== old.id) await memoryManager.deleteEntriesBatch([old.id]);
    return added;
  }

  return { listEvents, listEventsAndDatedKeystones, addEvent, editEvent, deleteEvent, promoteEvent };
}

function shapeKeystone(keystone: Keystone): TimelineKeystone[] {
  const { id, content, category, ...fields } = hydrateDefaults(keystone);
  const { eventDate, eventPrecision, importance, status } = fields;
  if (!eventDate) return [];
  return [
    {
      id,
      isKeystone: true,
      content,
      eventDate,
      eventPrecision,
      importance,
      category: category ?? null,
      status,
    },
  ];
}

/** What the user puts on the timeline they have vouched for. */
function createKeystone(event: TimelineEvent): Keystone {
  const { content, eventDate, eventPrecision } = event;
  const madeFrom = listMarks([event]);
  const now = new Date().toISOString();
  return {
    id: randomUUID(),
    content,
    category: 'identity',
    createdAt: now,
    lastConfirmedAt: now,
    generatedBy: OWNER,
    lastConfirmedBy: OWNER,
    source: 'user_stated',
    confidence: 1,
    status: 'active',
    sensitivity: 'low',
    importance: 0.8,
    activation: 0.7,
    version: 1,
    supersededBy: null,
    eventDate,
    eventPrecision,
    ...(madeFrom.length > 0 && { madeFrom }),
  };
}
