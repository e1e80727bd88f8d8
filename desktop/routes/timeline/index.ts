/*
 * Builds one timeline and one set of proposals and hands them to the routers for events, scans,
 * proposals, documents and interviews, so that they work on the same state. `forUserOnly` stands
 * before these routers because Express runs handlers in the order they were added; after them it
 * would come too late.
 */
import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createProposals } from '../../utils/knowledge/timeline/proposals.js';
import type { MemoryScanServices } from '../../utils/knowledge/timeline/scan/memory-scan.js';
import { createTimeline, type TimelineServices } from '../../utils/knowledge/timeline/timeline.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { createDocumentRoutes } from './documents.js';
import { createEventRoutes, type EventRoutesContext } from './events.js';
import { createInterviewRoutes } from './interview.js';
import { createProposalRoutes } from './proposals.js';
import { createScanRoutes } from './scan.js';

type TimelineRoutesContext = TimelineServices &
  MemoryScanServices &
  EventRoutesContext &
  Pick<RouteContext, 'KESTRELBAY_ROOT'>;

/** The user's life as a timeline: its events, and what finds more of them. */
export function createTimelineRoutes(context: TimelineRoutesContext) {
  const timeline = createTimeline(context);
  const proposals = createProposals(context, timeline);
  // A proposal quotes the memory it was made from, so it has to go when that memory is lost. A
  // deletion that names no lost entries passes an empty set.
  context.memoryManager.onDeleted(({ lost = [] }) =>
    proposals.forgetSources(new Set(lost.map(({ id }) => id))),
  );
  // Until the user has decided, nobody knows what a proposal tells.
  return Router()
    .use(['/timeline/proposals', '/timeline/scan'], forUserOnly)
    .use(
      createEventRoutes(context, timeline),
      createScanRoutes(context, proposals),
      createProposalRoutes(context, proposals),
      createDocumentRoutes(context, timeline, proposals),
      createInterviewRoutes(context, timeline),
    );
}
