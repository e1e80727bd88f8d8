/*
 * Loads the interests, archived ones included, and offers the changes that a screen can make to
 * them. Adding, saving, archiving and adopting go through `change`, which reloads the list
 * whatever comes of the request and leaves a failure in `changeError`. `remove` goes past it, so
 * that its failure reaches the caller. Mined candidates are the result of a separate errand, and
 * that result shrinks as they are adopted or dropped.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { useErrand } from '#lib/work/use-errand.js';
import type {
  InterestCandidate,
  InterestItem,
  InterestList,
  MinedInterests,
  NewInterest,
} from '#shared/news/interests.js';

const INTERESTS = '/api/interests';

export type Interests = ReturnType<typeof useInterests>;
export type InterestTexts = { title: string; description: string };

export function useInterests() {
  const { data, error, isLoading } = useAnswer<InterestList>(`${INTERESTS}?includeArchived=true`, {
    failure: 'Failed to load interests ({status})',
  });
  const [changeError, setChangeError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setChangeError);
  const discovery = useErrand<MinedInterests>('interests', {
    path: `${INTERESTS}/mine-from-profile`,
    failure: { otherwise: 'Mining failed ({status})', elsewhere: 'No interests were found' },
    tell: setChangeError,
  });
  const { result: mined, keep } = discovery;
  const reload = () => reloadAnswers(INTERESTS);

  /** Gives whether it has been done. Also after a refusal the list may have changed elsewhere. */
  function change(failure: string, name: string, work: () => Promise<unknown>): Promise<boolean> {
    // `finally` reloads after success and failure alike, and the attempt ends only once the reload
    // has. Only `failure` is filled in here: "Failed to add" becomes "Failed to add ({status})",
    // with the braces still in the text.
    return attempt({ otherwise: `${failure} ({status})` }, () => work().finally(reload), name);
  }

  return {
    items: data?.items ?? null,
    error: changeError ?? error,
    dismissError: changeError ? () => setChangeError(null) : undefined,
    isLoading,
    isRunning,
    // The inner call reaches the constant `reload` above, not this method, which also clears the
    // last failed change.
    reload() {
      setChangeError(null);
      return reload();
    },
    add: (texts: InterestTexts) => {
      const body: NewInterest = { ...texts, source: 'manual' };
      return change('Failed to add', 'add', () => sendJson('POST', INTERESTS, body));
    },
    // Runs under the bare id, as `setArchived` does, so `isRunning(id)` covers both.
    save: (id: string, texts: Partial<InterestTexts>) =>
      change('Failed to save', id, () => sendJson('PATCH', pathOf(id), texts)),
    setArchived: ({ id }: InterestItem, isArchived: boolean) => {
      const action = isArchived ? 'archive' : 'unarchive';
      return change(`Failed to ${action}`, id, () => sendJson('POST', `${pathOf(id)}/${action}`));
    },
    /** Deletes an interest. Called from a `confirm` question, which shows by itself why it has failed. */
    async remove({ id }: InterestItem): Promise<void> {
      // Without `attempt` a refusal rejects here, and the reload below is skipped.
      await sendJson('DELETE', pathOf(id));
      await reload();
    },

    discovery,
    mined,
    forgetMined: () => void keep(() => null),
    async adopt(candidate: InterestCandidate): Promise<void> {
      const { title, description, minedFrom } = candidate;
      const body: NewInterest = { title, description, source: 'mined', minedFrom };
      const work = () => sendJson('POST', INTERESTS, body);
      // The candidate goes only after it has been stored; after a failure it stays on offer.
      if (await change('Failed to adopt', `adopt ${title}`, work)) dropCandidate(candidate);
    },
    // Must build the same name as `adopt`, or a running adoption would not be found.
    isAdopting: ({ title }: InterestCandidate) => isRunning(`adopt ${title}`),
    dropCandidate,
  };

  function dropCandidate(candidate: InterestCandidate): void {
    void keep((mined) => {
      // The title is the identity here: candidates that share it leave together.
      const candidates = mined.candidates.filter(({ title }) => title !== candidate.title);
      // With the last one decided on, the panel has done its work.
      return candidates.length > 0 ? { ...mined, candidates } : null;
    });
  }
}

/**
 * Encoding keeps an id within one path segment: "a/b" gives "/api/interests/a%2Fb".
 */
function pathOf(id: string): string {
  return `${INTERESTS}/${encodeURIComponent(id)}`;
}
