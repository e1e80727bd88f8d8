import { useEffect, useRef, useState } from 'react';
import { type ErrandState, isUnderWay } from '#shared/jobs/errands.js';
import { explainFailure, type Failure } from '../server/explain-failure.js';
import { reloadAnswers } from '../server/use-answer.js';
import {
  attempt,
  type TellFailure,
  toastFailure,
  toastFailureElsewhere,
  useAttempts,
} from '../server/use-attempts.js';
import { useTopic } from '../window/window-topics.js';
import { awaitErrand, errandError, lookAfter, markErrandSeen, startErrand, stopErrand } from './errands.js';

type Options<Result> = {
  /** The route that does the work. */
  path: string;
  failure: Failure;
  /** Shows why the work has failed, as with `useAttempts`. */
  tell?: TellFailure;
  /** Takes the result, once: where the errand was started, or else, late, where somebody first comes to look. */
  onDone?: (result: Result, how: { isLate: boolean }) => void;
  /** Tells of the result those who are elsewhere in the application by then. */
  announce?: (result: Result) => void;
  /** What the addresses begin with whose answers the work changes. They are loaded again before it shows as done. */
  changes?: readonly string[];
};

export type Errand = Pick<ReturnType<typeof useErrand>, 'isRunning' | 'isStopping' | 'stop'>;

const JUST_STARTED = {
  status: 'running',
  progress: null,
  result: null,
  failure: null,
  isSeen: false,
} as const;

/** The names of errands that this window has started, until the user has been told of their end. */
const startedHere = new Set<string>();
/** How many components show each errand, by its name. */
const shown = new Map<string, number>();

/**
 * For what takes longer than a moment. The server does it, wherever the user looks: each window that shows the errand finds it
 * running and can stop it, and who comes back after its end is told how it went.
 */
export function useErrand<Result, Progress = string>(name: string, options: Options<Result>) {
  const [state, setState] = useState<ErrandState | null>(null);
  const newest = useRef(state);
  const { attempt: attemptStart, isRunning: isStarting } = useAttempts(options.tell);
  const latest = useRef<Options<Result> | null>(null);
  const hasHeard = useRef(false);
  const finished = useRef<string | null>(null);
  const noteEnd = useRef((_ended: ErrandState) => {});
  useEffect(() => {
    latest.current = options;
  });
  useEffect(() => {
    shown.set(name, (shown.get(name) ?? 0) + 1);
    return () => {
      shown.set(name, shown.get(name)! - 1);
      latest.current = null;
    };
  }, [name]);

  useTopic(`errands/${name}`, {
    onStart() {
      hasHeard.current = false;
    },
    onEvent: hear,
    onBreak() {
      const { current: last } = newest;
      // The connection may break again and again, and each time tells of the same run.
      if (last && isUnderWay(last))
        void lookAfter(name, (state) => hear(state && { ...state, startedAt: last.startedAt }));
    },
  });

  function hear(next: ErrandState | null): void {
    const isFirst = !hasHeard.current;
    hasHeard.current = true;
    if (next && !isUnderWay(next) && !next.isSeen)
      void finish(next, isFirst ? 'late' : startedHere.has(name) && 'awaited');
    else {
      // Only now that the end was seen: until then, other components of this window may need to know, too.
      if (!next || next.isSeen) startedHere.delete(name);
      // Another window may have tried again.
      else if (newest.current?.failure) latest.current?.tell?.(null);
      show(next);
    }
  }

  function show(next: ErrandState | null): void {
    newest.current = next;
    setState(next);
  }

  async function finish(ended: ErrandState, taking: 'late' | 'awaited' | false): Promise<void> {
    // Whenever a component begins to follow a topic, all its followers are told anew how things stand. So an end may
    // come twice.
    if (finished.current === ended.startedAt) return;
    finished.current = ended.startedAt;
    await reloadAnswers(...(options.changes ?? []));
    if (!latest.current) {
      // The component is gone, so its user has seen nothing of the end. They may come back, as to a tab, and are told
      // then.
      finished.current = null;
      return;
    }
    const { failure, tell, onDone } = latest.current;
    noteEnd.current(ended);
    show(ended);
    if (ended.failure) {
      const error = errandError(ended.failure);
      if (tell) tell(explainFailure(error, failure));
      else toastFailure(error, failure);
    } else if (taking) onDone?.(ended.result as Result, { isLate: taking === 'late' });
    // A failure that is told in a hidden window may stay unread.
    if (ended.failure ? document.visibilityState === 'visible' : taking) await markErrandSeen(name);
  }

  /** Resolves to whether the work has begun. */
  function start(body: object = {}): Promise<boolean> {
    const { path } = options;
    return attemptStart(options.failure, async () => {
      const begun = { ...JUST_STARTED, startedAt: new Date().toISOString() };
      const wasStartedHere = startedHere.has(name);
      startedHere.add(name);
      hasHeard.current = false;
      const starting = startErrand<Result>(path, body).catch((error: unknown) => {
        // What runs under this name may be another's, and so will be its result.
        if (!wasStartedHere) startedHere.delete(name);
        throw error;
      });
      // Short work may end before the answer to its start is here, and then nothing waits for that. The end of an earlier run
      // says nothing of this one, which may still be refused.
      const ended = new Promise<null>((resolve) => {
        noteEnd.current = ({ startedAt }) => startedAt >= begun.startedAt && resolve(null);
      });
      const answer = await Promise.race([starting, ended]);
      if (answer) return finish({ ...begun, status: 'done', result: answer.result }, 'awaited');
      if (!hasHeard.current) show(begun);
      void tellOnceLeft(name, options);
    });
  }

  return {
    isRunning: isStarting() || (state !== null && isUnderWay(state)),
    isStopping: state?.status === 'stopping',
    startedAt: state?.startedAt,
    progress: (state?.progress ?? null) as Progress | null,
    /** The result of the last run, until the next one is started. */
    result: (state?.result ?? null) as Result | null,
    /** All that the server has said of a failure, beside its reason. */
    failure: state?.failure?.body ?? null,
    start,
    stop: () => attempt('It was not stopped', () => stopErrand(name)),
    /**
     * Keeps what `change` leaves of the result. For results on which the user decides bit by bit: the rest is there
     * when they come back.
     */
    async keep(change: (result: Result) => Result | null): Promise<void> {
      if (!newest.current?.result) return;
      const rest = change(newest.current.result as Result);
      show({ ...newest.current, result: rest });
      await markErrandSeen(name, rest);
    },
  };
}

/**
 * Tells of the end where no component shows the errand any more: wherever the user is by then, they hear that it has
 * failed.
 */
async function tellOnceLeft<Result>(name: string, { failure, announce }: Options<Result>): Promise<void> {
  const end = await awaitErrand(name);
  if (!end || shown.get(name)) return;
  if (end.failure) toastFailureElsewhere(errandError(end.failure), failure);
  else if (announce) {
    announce(end.result as Result);
    await markErrandSeen(name);
  }
}
