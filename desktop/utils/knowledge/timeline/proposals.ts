/*
 * Keeps events that models have found in a JSON file and moves each from pending to accepted or
 * rejected. New finds are first compared with known events and with proposals that still wait.
 * Accepting adds the event to the timeline and then marks the proposal, while rejecting only marks
 * it. Each change is made within file.update, on the list it hands over, so that it rests on what
 * the file holds then and not on an earlier read.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults } from '#base/files/with-defaults.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import type { AcceptedProposals, TimelineEvent, TimelineProposal } from '#shared/profile/timeline.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { Refusal } from '../../system/http/refusal.js';
import { type EventDate, validateEventDate } from './event-fields.js';
import type { FoundEvent } from './found-events.js';
import { fuzzyMatchesExisting } from './fuzzy-match.js';
import type { Timeline } from './timeline.js';

export type Proposals = ReturnType<typeof createProposals>;

export type NewProposal = FoundEvent &
  Pick<TimelineProposal, 'sourceMemoryId' | 'sourceMemoryContent' | 'sourceDocument' | 'madeFrom'>;

type EventText = EventDate & { content: string };

const DEFAULTS: TimelineProposal = {
  id: '',
  content: '',
  eventDate: '',
  eventPrecision: 'day',
  eventConfidence: 0,
  rationale: '',
  sourceMemoryId: null,
  sourceMemoryContent: null,
  // Nobody is asked about what may have been decided.
  status: 'rejected',
  createdAt: '',
};

/** What models have found for the timeline. Decided ones stay in the file, which only grows. */
export function createProposals(
  { KESTRELBAY_ROOT }: Pick<RouteContext, 'KESTRELBAY_ROOT'>,
  timeline: Timeline,
) {
  const file = createJsonFile<TimelineProposal[]>({
    path: join(getActiveDataRoot(KESTRELBAY_ROOT), 'timeline-proposals.json'),
    parse: parseProposals,
    empty: () => [],
  });

  async function listPending(): Promise<TimelineProposal[]> {
    return (await file.read()).filter(isPending);
  }

  /** Answers those that were added: the ones that tell of no known event and of none that waits already. */
  async function addProposals(
    found: readonly NewProposal[],
    known: readonly (TimelineEvent | TimelineProposal)[],
  ): Promise<TimelineProposal[]> {
    // Run twice by addProposals, so it changes nothing outside itself. Comparing with `added` as
    // well keeps two tellings of one event in the same answer from both getting in. Rejected
    // proposals are not compared here, only pending ones and what the caller passes as known.
    const pickNew = (proposals: TimelineProposal[]) => {
      const added: TimelineProposal[] = [];
      for (const event of found) {
        if (fuzzyMatchesExisting(event, [...known, ...proposals.filter(isPending), ...added])) continue;
        added.push({ id: randomUUID(), ...event, status: 'pending', createdAt: new Date().toISOString() });
      }
      return added;
    };
    // A first pass on a plain read, which spares the file an update when nothing is new.
    let added = pickNew(await file.read());
    if (added.length === 0) return [];
    await file.update((proposals) => {
      // Picked again because another call may have added the same event since the read. This
      // result replaces the first, whose ids were never stored.
      added = pickNew(proposals);
      return [...proposals, ...added];
    });
    return added;
  }

  /** `change` answers the event as the user wants it; what it throws leaves the proposal waiting. */
  async function acceptProposal(
    id: string,
    change: (proposal: TimelineProposal) => EventText,
  ): Promise<TimelineEvent> {
    // Assigned inside the update, whose callback has to return the list; the event reaches the
    // caller through this variable.
    let event!: TimelineEvent;
    await file.update(async (proposals) => {
      const proposal = requirePending(proposals, id);
      event = await accept(proposal, change(proposal));
      return proposals;
    });
    return event;
  }

  async function rejectProposal(id: string): Promise<void> {
    await file.update((proposals) => {
      const decision = { status: 'rejected', rejectedAt: new Date().toISOString() } as const;
      // Changes the object within the list, so returning the same list carries the decision.
      Object.assign(requirePending(proposals, id), decision);
      return proposals;
    });
  }

  // Accepts the pending proposals one after another and stops at the first that fails. Those
  // accepted before it are still written, and only then does the caller get the error.
  async function acceptAll(minConfidence: number): Promise<AcceptedProposals> {
    const accepted: AcceptedProposals['accepted'] = [];
    const failures: unknown[] = [];
    await file.update(async (proposals) => {
      try {
        for (const proposal of proposals.filter(isPending)) {
          const { id, eventDate, eventPrecision, eventConfidence } = proposal;
          // Written as a negated comparison so that a confidence that is no number is passed over
          // too. What is skipped here stays pending and can still be accepted singly with a
          // corrected date.
          if (!(eventConfidence >= minConfidence) || validateEventDate(eventDate, eventPrecision)) continue;
          accepted.push({ proposalId: id, eventId: (await accept(proposal, proposal)).id });
        }
      } catch (error) {
        // The file has to tell of those before, or the next attempt would add their events again.
        failures.push(error);
      }
      return proposals;
    });
    // Thrown outside the update, after the marks of the accepted ones have been handed back to it.
    if (failures.length > 0) throw failures[0];
    return { acceptedCount: accepted.length, accepted };
  }

  // Shared by single and joint acceptance, and to be called within file.update, since it marks the
  // proposal in place. The event's text and date may be the user's, but its source and `madeFrom`
  // come from the proposal.
  async function accept(proposal: TimelineProposal, event: EventText): Promise<TimelineEvent> {
    const { content, eventDate, eventPrecision } = event;
    const { sourceMemoryId, madeFrom } = proposal;
    const sources = sourceMemoryId ? [{ kind: 'memory', id: sourceMemoryId }] : [];
    const added = await timeline.addEvent({ content, eventDate, eventPrecision, sources, madeFrom });
    // Only after addEvent has succeeded: if that throws, the proposal is still pending and can be
    // tried again.
    Object.assign(proposal, { status: 'accepted', acceptedAt: new Date().toISOString() });
    return added;
  }

  /** They quote these memories, which the user has deleted for good. */
  async function forgetSources(ids: ReadonlySet<string>): Promise<void> {
    const isKept = ({ sourceMemoryId }: TimelineProposal) => !ids.has(sourceMemoryId ?? '');
    // Looks first, so that the file is not updated when no proposal quotes these memories.
    if ((await file.read()).every(isKept)) return;
    // The status plays no part: accepted and rejected proposals hold the quoted text as well.
    await file.update((proposals) => proposals.filter(isKept));
  }

  return { listPending, addProposals, acceptProposal, rejectProposal, acceptAll, forgetSources };
}

/**
 * A proposal that was decided already is refused like an unknown id, so a second click cannot add
 * its event twice.
 */
function requirePending(proposals: TimelineProposal[], id: string): TimelineProposal {
  const proposal = proposals.find((each) => each.id === id && isPending(each));
  if (!proposal) throw new Refusal(404, 'proposal not found');
  return proposal;
}

function isPending({ status }: TimelineProposal): boolean {
  return status === 'pending';
}

/** Older files hold the list in an object. */
function parseProposals(value: unknown): TimelineProposal[] {
  const list = isRecord(value) ? value.proposals : value;
  if (!Array.isArray(list)) throw new Error('Not a list of proposals');
  return listWithDefaults(list, DEFAULTS);
}
