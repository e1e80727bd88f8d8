import { useState } from 'react';
import { sendJson } from '../server/api.js';
import { type Failure, failWith } from '../server/explain-failure.js';
import { reloadAnswers, useAnswer, useLastAnswer } from '../server/use-answer.js';
import { useAttempts } from '../server/use-attempts.js';
import type { ChoiceOption } from '../ui/choice.js';
import { offerUndo } from '../window/offer-undo.js';

/** How many items a list shows before the user asks for more. */
const SHOWN_AT_ONCE = 500;
/** The server gives no more. */
const ALL = 10_000;

type ProfileListFilter = {
  status: string;
  source: string;
  /** One of them is looked for, which may be the oldest. */
  isWhole?: boolean;
};

/** The to-dos or ideas that fit the filter, how many of their source have each status, and what can be done with them. */
export function useProfileList<List, Stats>(
  path: '/api/todos' | '/api/ideas',
  { status, source, isWhole = false }: ProfileListFilter,
) {
  const [limit, setLimit] = useState(isWhole ? ALL : SHOWN_AT_ONCE);
  const ofSource = source === 'all' ? '' : `?${new URLSearchParams({ source })}`;
  const query = new URLSearchParams({
    status,
    ...(source !== 'all' && { source }),
    limit: String(limit),
  });
  const list = useAnswer<List>(`${path}?${query}`, {
    failure: 'List failed: {status}',
  });
  const stats = useAnswer<Stats>(`${path}/stats${ofSource}`);
  const lastStats = useLastAnswer(stats.data);
  const [changeError, setChangeError] = useState<string | null>(null);
  const { attempt } = useAttempts(setChangeError);

  async function send(
    method: 'POST' | 'PATCH' | 'DELETE',
    part: string,
    body: object | undefined,
    failure: Failure,
  ): Promise<void> {
    setChangeError(null);
    try {
      await sendJson(method, path + part, body).catch(failWith(failure));
    } finally {
      // Also after a refusal, since the item may have changed elsewhere.
      await reloadAnswers(path);
    }
  }

  /** Does what the end of the path names, such as "/abc/reopen". Where the server refuses, the screen says so. */
  const act = (part: string, body?: object) =>
    attempt({ otherwise: 'Save failed' }, () => send('POST', part, body, 'Save failed: {status}'), part);

  return {
    list: useLastAnswer(list.data),
    stats: stats.error ? null : lastStats,
    error:
      changeError ??
      (list.error && list.data ? `${list.error} — what you see may be out of date.` : list.error),
    isLoading: list.isLoading,
    showMore: () => setLimit(limit + SHOWN_AT_ONCE),
    reload() {
      setChangeError(null);
      return reloadAnswers(path);
    },
    /** Adds an item. As `edit`, it rejects with words for the user, which the caller shows. */
    add: (item: object) => send('POST', '', item, 'Add failed: {status}'),
    edit: (id: string, change: object) =>
      send('PATCH', `/${encodeURIComponent(id)}`, change, 'Save failed: {status}'),
    act,
    /** Takes an item from the open ones. That can be taken back, as a press on the wrong row does it, too. */
    async putAway(id: string, action: string, told: string): Promise<void> {
      const path = `/${encodeURIComponent(id)}`;
      if (!(await act(`${path}/${action}`))) return;
      offerUndo(told, () => act(`${path}/reopen`), { label: 'Take back' });
    },
    /** Deletes an item. It is called from a `confirm` question, which shows by itself why it has failed. */
    remove: (id: string) =>
      send('DELETE', `/${encodeURIComponent(id)}`, undefined, 'Delete failed: {status}'),
  };
}

/** How many items each status has. Counts that could not be read are left out, as they must not look like none. */
export function withCounts<Status extends string>(
  options: readonly ChoiceOption<Status | 'all'>[],
  stats: Record<Status | 'total', number> | null,
): ChoiceOption<Status | 'all'>[] {
  return options.map((option) => ({
    ...option,
    count: stats?.[option.value === 'all' ? 'total' : option.value],
  }));
}
