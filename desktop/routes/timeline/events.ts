/*
 * Serves the events of the timeline: listing, adding, editing, deleting, promoting to a keystone,
 * and previewing the source of an event. Input is brought into shape here, while storing is left
 * to `timeline`. An edit or a promotion can give an event a new id, so both pass the old and the
 * new one to `tellReplaced`, which keeps them in a map and tells the windows. Changes are recorded
 * after the store has carried them out.
 */
import { Router } from 'express';
import type {
  TimelineEvent,
  TimelineEventAnswer,
  TimelineListing,
  TimelineSource,
} from '#shared/profile/timeline.js';
import { isBlank } from '#shared/texts/is-blank.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import {
  isInRange,
  normalizeReferenceUrl,
  sanitizeSources,
} from '../../utils/knowledge/timeline/event-fields.js';
import type { NewEvent } from '../../utils/knowledge/timeline/event-memory.js';
import type { Timeline } from '../../utils/knowledge/timeline/timeline.js';
import { toGivenText } from '../../utils/system/http/given-text.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { requireEventDate, summarize } from './event-requests.js';

const PREVIEWED_KINDS = ['memory', 'conversation', 'document'];

export type EventRoutesContext = Pick<RouteContext, 'memoryManager' | 'recordChange' | 'windowTopics'>;

export function createEventRoutes(
  { memoryManager, recordChange, windowTopics }: EventRoutesContext,
  timeline: Timeline,
) {
  const router = Router();
  // Leads from an old event id to the one that took its place, for as long as this router lives.
  // The topic tells the whole map when it is served, and `tellReplaced` adds single pairs later.
  const replaced = new Map<string, string>();
  windowTopics.serve('replaced-events', (tell) => {
    tell(Object.fromEntries(replaced));
    return undefined;
  });

  /** Other windows may have the old event open, to change or delete it. */
  function tellReplaced(oldId: string, newId: string): void {
    // An id that stayed the same must not be entered, or it would lead to itself.
    if (oldId === newId) return;
    // When A becomes B and then A again, only the step from B to A remains. With both steps in the
    // map, whoever follows it would go round in circles.
    replaced.set(oldId, newId);
    // The store may bring back an event that once was as this one is now.
    replaced.delete(newId);
    windowTopics.tell('replaced-events', { [oldId]: newId });
  }

  router.get('/timeline/source-preview/:kind/:id', async ({ params: { kind, id } }, res) => {
    if (!PREVIEWED_KINDS.includes(kind)) {
      throw new Refusal(400, `preview not supported for kind '${kind}'`);
    }
    // The kind is checked and handed back, but the search goes by the id alone.
    const source = (await memoryManager.getMemories()).find((entry) => entry.id === id);
    if (!source) throw new Refusal(404, 'source not found');
    // Fields that are undefined would be missing from the JSON, so a source without time or tags
    // gets null and an empty list.
    const { type, content, timestamp = null, tags = [] } = source;
    res.json({ kind, id, type, content, timestamp, tags } satisfies TimelineSource);
  });

  router.get('/timeline/events', async ({ query }, res) => {
    const { events, keystones } = await timeline.listEventsAndDatedKeystones();
    const from = textOf(query.from);
    const to = textOf(query.to);
    // Without any bound the range check is skipped altogether, which keeps undated events in the
    // full list.
    const isWanted = ({ eventDate }: { eventDate: string | null }) =>
      (!from && !to) || isInRange(eventDate, from, to);
    res.json({
      events: events.filter(isWanted),
      keystones: keystones.filter(isWanted),
    } satisfies TimelineListing);
  });

  router.post('/timeline/events', async (req, res) => {
    const body = recordOf(req.body);
    const content = textOf(body.content);
    // Checked before the date, so a request that lacks both is told about the content first.
    if (isBlank(content)) throw new Refusal(400, 'content required');
    const event = await timeline.addEvent({
      content,
      ...requireEventDate(body),
      tags: listOf(body.tags).filter((tag) => typeof tag === 'string'),
      sources: sanitizeSources(body.sources),
      color: textOf(body.color),
      icon: textOf(body.icon),
      referenceUrl: normalizeReferenceUrl(body.referenceUrl),
    });
    recordChange('timeline', `Added event: ${summarize(content)}`);
    res.json({ event } satisfies TimelineEventAnswer);
  });

  router.patch('/timeline/events/:id', async ({ params, body }, res) => {
    // `applyChanges` is handed the stored event and may throw a `Refusal`, which ends the edit
    // before anything is saved.
    const event = await timeline.editEvent(params.id, (old) => applyChanges(old, recordOf(body)));
    tellReplaced(params.id, event.id);
    // Quotes the stored event, since the request need not contain any content.
    recordChange('timeline', `Edited event: ${summarize(event.content)}`);
    res.json({ event } satisfies TimelineEventAnswer);
  });

  router.delete('/timeline/events/:id', async ({ params: { id } }, res) => {
    // An id that leads to no event is answered with ok, too, so a repeated deletion does no harm.
    // Only a real one is recorded.
    if (await timeline.deleteEvent(id)) recordChange('timeline', `Deleted event: ${id.slice(0, 8)}`);
    res.json({ ok: true });
  });

  router.post('/timeline/events/:id/promote', async (req, res) => {
    const { category, importance } = recordOf(req.body);
    // A blank category or an importance that is no number is left out entirely, so that
    // `promoteEvent` decides on it.
    const { keystone, event } = await timeline.promoteEvent(req.params.id, {
      ...(textOf(category) && { category: textOf(category) }),
      ...(typeof importance === 'number' && { importance }),
    });
    tellReplaced(req.params.id, event.id);
    recordChange('timeline', `Promoted to keystone: ${summarize(event.content)}`);
    res.json({ keystone, eventId: event.id });
  });

  return router;
}

/** A field that is missing or null keeps its value, but for the address, which null removes. */
function applyChanges(old: TimelineEvent, body: JsonRecord): NewEvent {
  // With `??` an empty text still counts as given, so an icon of '' clears the old one where null
  // keeps it. The address is compared with undefined instead, which lets null through to remove
  // it.
  const { content, sources, color, icon, referenceUrl } = body;
  // The old event comes first, so what is not named below, such as its tags, is carried over. Date
  // and precision are checked as a pair after merging: a new precision 'day' with a stored 2020-05
  // is refused.
  return {
    ...old,
    ...requireEventDate({
      eventDate: body.eventDate ?? old.eventDate,
      eventPrecision: body.eventPrecision ?? old.eventPrecision,
    }),
    content: toGivenText(content ?? old.content),
    sources: sources ? sanitizeSources(sources) : old.sources,
    color: textOf(color ?? old.color),
    icon: textOf(icon ?? old.icon),
    referenceUrl: referenceUrl === undefined ? old.referenceUrl : normalizeReferenceUrl(referenceUrl),
  };
}
