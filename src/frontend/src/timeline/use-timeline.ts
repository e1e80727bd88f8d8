import { useEffect } from 'react';
import { loadAnswer, setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { useSettings } from '#lib/settings/settings.js';
import { showToast } from '#lib/window/toast.js';
import type { TimelineEvent, TimelineListing, TimelineProposalList } from '#shared/profile/timeline.js';
import { readBirthDate } from './birth/birth-date.js';
import { newestId, useReplacedEvents } from './events/newest-id.js';

const EVENTS_PATH = '/api/timeline/events';
const PROPOSALS_PATH = '/api/timeline/proposals';
/** What a new proposal or event changes. */
export const TIMELINE_PATHS = [EVENTS_PATH, PROPOSALS_PATH];

/** All that the timeline shows. What is known stays when a newer answer cannot be had. */
export function useTimeline() {
  const listing = useAnswer<TimelineListing>(EVENTS_PATH);
  const proposals = useAnswer<TimelineProposalList>(PROPOSALS_PATH);
  const settings = useSettings();
  useReplacedEvents();

  const isOutdated = listing.data !== null && listing.error !== null;
  useEffect(() => {
    if (isOutdated) tellOfOldLists(listing.error);
  }, [isOutdated, listing.error]);

  return {
    listing: listing.data,
    error: listing.error,
    isLoading: listing.isLoading || proposals.isLoading || settings.isLoading,
    proposals: proposals.data?.proposals ?? [],
    dateOfBirth: readBirthDate(settings.data?.userDateOfBirth),
  };
}

/** The event as it is by now, while a form for it is open. */
export function useNewestEvent(event: TimelineEvent | undefined): TimelineEvent | undefined {
  const { data } = useAnswer<TimelineListing>(EVENTS_PATH);
  return event && (data?.events.find(({ id }) => id === newestId(event.id)) ?? event);
}

export function loadEvents(): Promise<TimelineListing> {
  return loadAnswer(EVENTS_PATH);
}

/** After a change, also one that happened elsewhere. */
export async function reloadTimeline(): Promise<void> {
  const paths = [EVENTS_PATH, PROPOSALS_PATH, '/api/settings'];
  const [events] = await Promise.allSettled(paths.map((path) => loadAnswer(path)));
  if (events!.status === 'rejected') tellOfOldLists(events!.reason.message);
}

/** Takes a proposal that was decided on out of the list. */
export function forgetProposal(id: string): void {
  setAnswer<TimelineProposalList>(
    PROPOSALS_PATH,
    (known) => known && { proposals: known.proposals.filter((proposal) => proposal.id !== id) },
  );
}

function tellOfOldLists(reason: unknown): void {
  showToast(`The timeline may be out of date. ${reason}`, 5000, 'error');
}
