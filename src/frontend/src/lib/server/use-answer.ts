import { type Query, QueryClient, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { ChangedAnswers } from '#shared/application/window-topics.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { followTopic } from '../window/window-topics.js';
import { ApiError, getJson } from './api.js';
import { explainFailure, type Failure, REASON_ALONE } from './explain-failure.js';

/** While the clock is behind the last answer, since it was set back, even one that is 0 ms fresh would not be asked for again. */
export const NEVER_FRESH_MS = Number.NEGATIVE_INFINITY;

/**
 * What the server has answered, kept once for each address: a screen that opens again shows the known answer at once
 * and asks anew behind it.
 */
export const answers = new QueryClient({
  defaultOptions: {
    queries: {
      // The server is on this computer: where it fails once it fails again, and no network is needed to reach it.
      retry: false,
      networkMode: 'always',
      refetchOnWindowFocus: false,
      staleTime: NEVER_FRESH_MS,
    },
  },
});

const RECOVERY_PAUSE_MS = 4000;

// Once the cause of a failure is gone, the screens that show it go on by themselves.
const recovering = new Set<Query>();
answers.getQueryCache().subscribe((event) => {
  if (event.type === 'updated' && event.action.type === 'error' && mayPass(event.action.error))
    recoverLater(event.query);
});

/**
 * Whether a failure may pass by itself. What the server refuses for a reason (with a status below 500), it will refuse
 * again.
 */
function mayPass(error: unknown): boolean {
  return !(error instanceof ApiError) || error.status >= 500;
}

function recoverLater(query: Query): void {
  if (recovering.has(query)) return;
  recovering.add(query);
  setTimeout(() => void recover(query), RECOVERY_PAUSE_MS);
}

/** Asks beside the query itself, which would show a sign of loading in place of the failure at each attempt. */
async function recover(query: Query): Promise<void> {
  recovering.delete(query);
  const { queryKey, meta } = query;
  const { queryFn } = query.options;
  const { errorUpdatedAt } = query.state;
  const isUnchanged = () =>
    query.state.status === 'error' &&
    query.state.fetchStatus === 'idle' &&
    query.state.errorUpdatedAt === errorUpdatedAt;
  if (!query.isActive() || !isUnchanged() || typeof queryFn !== 'function') return;
  try {
    const { signal } = new AbortController();
    const answer = await queryFn({ client: answers, queryKey, meta, signal });
    if (isUnchanged()) query.setData(answer);
  } catch (error) {
    if (mayPass(error)) recoverLater(query);
    else if (isUnchanged() && errorMessage(error) !== errorMessage(query.state.error))
      void answers.refetchQueries({ queryKey, exact: true });
  }
}

type Answer<T> = {
  /** The last answer, also while a newer one is on its way or has failed. */
  data: T | null;
  error: string | null;
  /** True until there is an answer or an error. */
  isLoading: boolean;
  reload: () => Promise<void>;
};

type Options = {
  /** Asks again and again for as long as the component is there and the window is seen. */
  everyMs?: number;
  /** Asks for nothing and keeps what is known. */
  isPaused?: boolean;
  /**
   * For how long a known answer is not asked for again when the component appears. Meant for components of which there
   * may be hundreds.
   */
  freshForMs?: number;
  /** What `error` says was meant to happen; else it tells only the reason. */
  failure?: Failure;
};

/**
 * The answer of a route, asked for when the component appears and whenever the path changes. For null, nothing is asked
 * for.
 */
export function useAnswer<T>(
  path: string | null,
  { everyMs, isPaused = false, freshForMs = NEVER_FRESH_MS, failure = REASON_ALONE }: Options = {},
): Answer<T> {
  const { data, error, isLoading, isFetchedAfterMount, refetch } = useQuery(
    {
      queryKey: [path],
      queryFn: ({ signal }) => getJson<T>(path!, { signal }),
      enabled: path !== null && !isPaused,
      refetchInterval: everyMs,
      staleTime: freshForMs,
    },
    answers,
  );
  // What failed on an earlier visit is being asked for again, and may long be there.
  const isOver = data !== undefined && !isFetchedAfterMount;
  return {
    data: data ?? null,
    error: isOver ? null : error && explainFailure(error, failure),
    isLoading,
    reload: async () => void (await refetch()),
  };
}

/** As `freshForMs` of the component for which `askAhead` has asked: the answer may be there first, and is as good as a new one. */
export const ASKED_AHEAD_MS = 1000;

/** Asks before the component is there that will show the answer. */
export function askAhead(path: string): void {
  void answers.prefetchQuery({ queryKey: [path], queryFn: ({ signal }) => getJson(path, { signal }) });
}

/** True until all is there for the first time: what is shown then stays, also while a failed part is asked for again. */
export function useFirstLoad(isLoading: boolean): boolean {
  const [isFirst, setIsFirst] = useState(true);
  if (isFirst && !isLoading) setIsFirst(false);
  return isFirst && isLoading;
}

/** While the answer to another question is on its way, the last one stays in sight. */
export function useLastAnswer<T>(data: T | null): T | null {
  const [last, setLast] = useState(data);
  if (data !== null && data !== last) setLast(data);
  return data ?? last;
}

/** What `loadAnswer` asks for, and whether it has changed since. */
const loads = new Set<{ path: string; isOutdated: boolean }>();

/** Asks anew outside of components, for all who show the answer; rejects with what went wrong. */
export async function loadAnswer<T>(path: string): Promise<T> {
  const load = { path, isOutdated: false };
  loads.add(load);
  try {
    const answer = await getJson<T>(path);
    // A request that is still on its way may bring an older answer.
    await answers.cancelQueries({ queryKey: [path] });
    answers.setQueryData([path], answer);
    if (load.isOutdated) void answers.invalidateQueries({ queryKey: [path] });
    return answer;
  } finally {
    loads.delete(load);
  }
}

/** The answer that is known now, without asking the server. */
export function knownAnswer<T>(path: string): T | null {
  return answers.getQueryData<T>([path]) ?? null;
}

/**
 * After a change: asks again for all answers on the screen whose addresses begin so. Others are asked for anew when
 * they are shown next.
 */
export async function reloadAnswers(...beginnings: string[]): Promise<void> {
  await askAgain(({ queryKey: [path] }) => startsWithOne(String(path), beginnings));
}

/**
 * Answers that are shown are asked for at once, the others when they are shown next. Where the very first one is still on its
 * way, `invalidateQueries` waits for that, though it may be older than the change: then the next one is asked for after it.
 */
async function askAgain(isOutdated: (query: Query) => boolean): Promise<void> {
  for (const load of loads) {
    const shown = answers.getQueryCache().find({ queryKey: [load.path] });
    load.isOutdated ||= shown !== undefined && isOutdated(shown);
  }
  const isFirst = ({ state }: Query) => state.fetchStatus === 'fetching' && state.data === undefined;
  const early = answers
    .getQueryCache()
    .findAll({ predicate: (query) => isOutdated(query) && isFirst(query) });
  await Promise.all([
    answers.invalidateQueries({ predicate: (query) => isOutdated(query) && !early.includes(query) }),
    ...early.map(async ({ queryKey }) => {
      await answers.invalidateQueries({ queryKey, exact: true });
      await answers.invalidateQueries({ queryKey, exact: true });
    }),
  ]);
}

/** Called before a notice opens a screen: this then shows nothing older than the news, not even for a moment. */
export function forgetOutdated(): void {
  answers.removeQueries({
    type: 'inactive',
    // Answers that are kept for good are looked up by `knownAnswer` while no screen shows them.
    predicate: ({ state, gcTime }) => state.isInvalidated && Number.isFinite(gcTime),
  });
}

function startsWithOne(path: string, beginnings: readonly string[]): boolean {
  return beginnings.some((beginning) => path.startsWith(beginning));
}

/** Shows the new state that a change has answered, without asking for it again. */
export function setAnswer<T>(path: string, change: (known: T | null) => T | null): void {
  const isAsking = answers.isFetching({ queryKey: [path] }) > 0;
  answers.setQueryData<T | null>([path], (known) => change(known ?? null) ?? undefined);
  // An answer that is still on its way may be older than the change, and would undo it.
  if (isAsking) void askAgain(({ queryKey }) => queryKey[0] === path);
}

// All that changes keys or models raises this event, so that no component that shows them has to listen.
globalThis.window?.addEventListener('kestrelbay:refresh-model-info', () => {
  void reloadAnswers('/api/model-info', '/api/health/', '/api/settings', '/api/local-models/');
});

// Whatever is shown follows what other windows, agents, the phone and the server's own work change.
followTopic('changed-answers', {
  // Nobody has told this window of what changed before the connection began.
  onStart: () => void answers.invalidateQueries({ predicate: ({ state }) => state.data !== undefined }),
  onEvent: followChanges,
});

/** Whether the answer of this address may be another by now. */
export function isAnswerChanged(path: string, { beginnings, unchanged }: ChangedAnswers): boolean {
  return startsWithOne(path, beginnings) && !startsWithOne(path, unchanged);
}

function followChanges(changes: ChangedAnswers): void {
  const isChanged = ({ queryKey: [path] }: Query) => isAnswerChanged(String(path), changes);
  const failed = answers.getQueryCache().findAll({
    type: 'active',
    predicate: ({ state }) => state.status === 'error' && state.data === undefined,
  });
  void askAgain((query) => isChanged(query) && !failed.includes(query));
  for (const query of failed) if (isChanged(query)) void recover(query);
}
