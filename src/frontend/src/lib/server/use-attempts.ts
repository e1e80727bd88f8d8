import { useEffect, useRef, useState } from 'react';
import { create } from 'zustand';
import { isStopped } from '#shared/values/is-stopped.js';
import { showToast } from '../window/toast.js';
import { explainFailure, type Failure } from './explain-failure.js';

/** Shows why something has failed. It gets null when the next try begins, and then takes the old failure away. */
export type TellFailure = (failure: string | null) => void;

const SHORTEST_MS = 8000;
const PER_LETTER_MS = 100;

const tellInToast: TellFailure = (failure) => {
  if (failure) showToast(failure, Math.max(SHORTEST_MS, failure.length * PER_LETTER_MS), 'error');
};

/** Tells of a failure in a toast. For `catch`, where more is to be done about it than that. */
export function toastFailure(error: unknown, failure: Failure): void {
  tellInToast(explainFailure(error, failure));
}

/**
 * Tells of a failure once the user has left the place where they asked for it. There the reason alone would do, but here it must
 * be said what has failed.
 */
export function toastFailureElsewhere(error: unknown, failure: Failure): void {
  toastFailure(error, typeof failure === 'string' ? failure : (failure.elsewhere ?? failure.otherwise));
}

/**
 * Does what the user has asked for, and tells them in a toast why it has failed. For what takes more than a moment,
 * there are `createAttempts` and `useAttempts` below, which also know that it runs.
 */
export function attempt(failure: Failure, work: () => Promise<unknown>): Promise<boolean> {
  return run(failure, work, () => tellInToast);
}

async function run(
  failure: Failure,
  work: () => Promise<unknown>,
  findTeller: () => TellFailure | null,
): Promise<boolean> {
  findTeller()?.(null);
  try {
    await work();
    return findTeller() !== null;
  } catch (error) {
    if (isStopped(error)) return false;
    console.error(error);
    const tell = findTeller();
    if (tell) tell(explainFailure(error, failure));
    else toastFailureElsewhere(error, failure);
    return false;
  }
}

/**
 * Attempts at work that belongs to no screen: all components that show it know what is under way, also those that
 * appear later.
 */
export function createAttempts<Name extends string = string>(
  findTeller: () => TellFailure | null = () => tellInToast,
) {
  const useRunning = create<{ names: readonly (Name | undefined)[] }>(() => ({ names: [] }));
  return {
    /** As `attempt`, but never a second time while it runs. Where there is more than one thing to do, each has a name. */
    async attempt(failure: Failure, work: () => Promise<unknown>, name?: Name): Promise<boolean> {
      if (useRunning.getState().names.includes(name)) return false;
      useRunning.setState(({ names }) => ({ names: [...names, name] }));
      const isDone = await run(failure, work, findTeller);
      useRunning.setState(({ names }) => ({ names: names.filter((other) => other !== name) }));
      return isDone;
    },
    /** Gives a function that tells whether the work of a name is under way, or without a name, whether any is. */
    useIsRunning() {
      const { names } = useRunning();
      return (name?: Name) => (name === undefined ? names.length > 0 : names.includes(name));
    },
  };
}

/**
 * For what the user does on a screen, in a dialog or to one of many rows. `tell` shows there why it has failed, such as the
 * setter of a state. Without it, or once the user has left, a toast does. `attempt` gives whether it has succeeded and the user
 * is still there: they may have closed the dialog, and opened another. What must follow in any case belongs to the work.
 */
export function useAttempts<Name extends string = string>(tell: TellFailure = tellInToast) {
  const shown = useRef<TellFailure | null>(tell);
  useEffect(() => {
    shown.current = tell;
    return () => {
      shown.current = null;
    };
  });
  const [attempts] = useState(() => createAttempts<Name>(() => shown.current));
  return { attempt: attempts.attempt, isRunning: attempts.useIsRunning() };
}
