import { create } from 'zustand';
import { explainFailure, REASON_ALONE } from '../server/explain-failure.js';
import { shareWork } from './share-work.js';

export type WorkStep<Result> = {
  /** What is worked on, such as the name of a file. */
  name: string;
  /** The signal tells that the user wants the work to stop. A step that does not heed it is finished, as the last one. */
  run: (signal: AbortSignal) => Promise<Result>;
};

type WorkFailure = { name: string; reason: string };

export type WorkState<Result> = {
  isRunning: boolean;
  isStopping: boolean;
  /** What is worked on now, or was last. */
  current: string;
  total: number;
  results: Result[];
  failures: WorkFailure[];
};

export type WorkList<Result> = ReturnType<typeof createWorkList<Result>>;

/**
 * Does one thing after another, and goes on past those that fail. It belongs to no screen: the user can leave and finds
 * all as it stands on return. With a name, all other windows show it, too, and can stop it.
 */
export function createWorkList<Result>(name?: string) {
  const useWork = create<{ work: WorkState<Result> | null }>(() => ({ work: null }));
  let stopping = new AbortController();
  const others = name
    ? shareWork<Result>(name, {
        read: () => useWork.getState().work,
        show: (work) => useWork.setState({ work }),
        stop: () => stop(),
      })
    : null;

  function change(update: (work: WorkState<Result>) => Partial<WorkState<Result>>): void {
    useWork.setState(({ work }) => (work ? { work: { ...work, ...update(work) } } : {}));
    others?.tell();
  }

  /** Works through the steps, and gives what came of them. Nothing happens while an earlier list is still worked on. */
  async function start(steps: readonly WorkStep<Result>[]): Promise<WorkState<Result> | null> {
    if (steps.length === 0 || useWork.getState().work?.isRunning) return null;
    stopping = new AbortController();
    const { signal } = stopping;
    const [first] = steps;
    useWork.setState({
      work: {
        isRunning: true,
        isStopping: false,
        current: first!.name,
        total: steps.length,
        results: [],
        failures: [],
      },
    });
    const release = others?.begin();
    for (const { name, run } of steps) {
      if (signal.aborted) break;
      change(() => ({ current: name }));
      try {
        const result = await run(signal);
        change(({ results }) => ({ results: [...results, result] }));
      } catch (error) {
        const isGivenUp = signal.aborted && error instanceof Error && error.name === 'AbortError';
        if (isGivenUp) break;
        const reason = explainFailure(error, REASON_ALONE);
        change(({ failures }) => ({ failures: [...failures, { name, reason }] }));
      }
    }
    change(() => ({ isRunning: false }));
    release?.();
    return useWork.getState().work;
  }

  function stop(): void {
    if (others?.isTheirs()) {
      others.askToStop();
      return;
    }
    change(() => ({ isStopping: true }));
    stopping.abort();
  }

  return {
    useWork: () => useWork(({ work }) => work),
    start,
    stop,
    forget: () => useWork.setState({ work: null }),
  };
}
