/*
 * Merges the journal of a profile with that of its AI partner into one sorted list. Each list
 * names its profile, which is copied onto its entries, so that later requests go to the right
 * notebook.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import type { JournalEntrySummary, JournalList } from '#shared/agents/agent-records.js';

/**
 * A partnership that does not mention the notebook counts as sharing it; false alone keeps the
 * partner's journal out.
 */
type Partnerships = {
  partnerships: { human: string; agent: string; shared?: { notebook?: boolean } }[];
};

/** Each entry lies in one profile's notebook. */
export type JournalEntry = JournalEntrySummary & { profileId: string };

const FAILURE = { failure: 'Journal list failed ({status})' };

/** What AI partners have written for a profile, newest first. Those who have a profile of their own write there. */
export function useJournal(profileId: string) {
  const known = useAnswer<Partnerships>('/api/partnerships').data?.partnerships;
  const partnership = known?.find(({ human, agent }) => human === profileId || agent === profileId);
  // With human h and agent g, opening h gives g as the partner, and opening g gives null.
  const partnerId = partnership?.human === profileId ? partnership.agent : null;
  const own = useAnswer<JournalList>(pathOf(profileId), FAILURE);
  const partner = useAnswer<JournalList>(
    partnerId && partnership?.shared?.notebook !== false ? pathOf(partnerId) : null,
    FAILURE,
  );
  const lists = [own.data, partner.data].flatMap((list) => list ?? []);
  return {
    entries:
      own.data &&
      lists
        .flatMap(({ entries, profileId }) => entries.map((entry): JournalEntry => ({ ...entry, profileId })))
        .sort((a, b) => b.createdAt.localeCompare(a.createdAt)),
    error: own.error ?? partner.error,
    reload: () => Promise.all([own.reload(), ...(partnerId ? [partner.reload()] : [])]),
  };
}

function pathOf(profileId: string): string {
  return `/api/journal/list?profileId=${encodeURIComponent(profileId)}`;
}
