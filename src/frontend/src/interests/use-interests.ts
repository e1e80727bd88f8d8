import { useState } from 'react';
import type {
  InterestCandidate,
  InterestItem,
  InterestList,
  MinedInterests,
  NewInterest,
} from '../../../shared/interests.js';
import { sendJson } from '../lib/api.js';
import { nameFailure } from '../lib/explain-failure.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';

const INTERESTS = '/api/interests';

export type Interests = ReturnType<typeof useInterests>;
export type InterestTexts = { title: string; description: string };

export function useInterests() {
  const { data, error, isLoading } = useAnswer<InterestList>(`${INTERESTS}?includeArchived=true`, {
    explain: (error) => nameFailure(error, 'Failed to load interests ({status})'),
  });
  const { attempt, error: changeError, setError, isRunning } = useAttempts<string>();
  const [mined, setMined] = useState<MinedInterests | null>(null);
  const [isReloading, setIsReloading] = useState(false);

  async function reload(): Promise<void> {
    setIsReloading(true);
    await reloadAnswers(INTERESTS);
    setIsReloading(false);
  }

  /** Gives whether it has been done. Also after a refusal the list may have changed elsewhere. */
  async function change(name: string, work: () => Promise<unknown>, failure: string): Promise<boolean> {
    const isDone = await attempt(name, work, `${failure} ({status})`);
    await reload();
    return isDone;
  }

  return {
    items: data?.items ?? null,
    error: changeError ?? error,
    dismissError: changeError ? () => setError(null) : undefined,
    isLoading: isLoading || isReloading,
    isRunning,
    reload() {
      setError(null);
      return reload();
    },
    add: (texts: InterestTexts) => {
      const body: NewInterest = { ...texts, source: 'manual' };
      return change('add', () => sendJson('POST', INTERESTS, body), 'Failed to add');
    },
    save: (id: string, texts: InterestTexts) =>
      change('save', () => sendJson('PATCH', pathOf(id), texts), 'Failed to save'),
    setArchived: ({ id }: InterestItem, isArchived: boolean) => {
      const action = isArchived ? 'archive' : 'unarchive';
      return change(action, () => sendJson('POST', `${pathOf(id)}/${action}`), `Failed to ${action}`);
    },
    /** For questions, which show themselves why it has failed. */
    async remove({ id }: InterestItem): Promise<void> {
      await sendJson('DELETE', pathOf(id));
      await reload();
    },

    mined,
    discover: () =>
      attempt(
        'discover',
        async () => setMined(await sendJson<MinedInterests>('POST', `${INTERESTS}/mine-from-profile`)),
        'Mining failed ({status})',
      ),
    forgetMined: () => setMined(null),
    async adopt(candidate: InterestCandidate): Promise<void> {
      const { title, description, minedFrom } = candidate;
      const body: NewInterest = { title, description, source: 'mined', minedFrom };
      const work = () => sendJson('POST', INTERESTS, body);
      if (await change(`adopt ${title}`, work, 'Failed to adopt')) dropCandidate(candidate);
    },
    isAdopting: ({ title }: InterestCandidate) => isRunning(`adopt ${title}`),
    dropCandidate,
  };

  function dropCandidate(candidate: InterestCandidate): void {
    setMined((all) => {
      const candidates = all?.candidates.filter(({ title }) => title !== candidate.title) ?? [];
      // With the last one decided on, the panel has done its work.
      return all && candidates.length > 0 ? { ...all, candidates } : null;
    });
  }
}

function pathOf(id: string): string {
  return `${INTERESTS}/${encodeURIComponent(id)}`;
}
