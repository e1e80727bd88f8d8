import type { SavedGraph } from '#shared/graph/graph-records.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { saveProblems } from '../graph/graph-saves.js';
import { saveGraph } from '../graph/graph-store.js';

const QUIET_MS = 800;
/** A long answer changes the graph all the time and must not wait for its end. */
const LONGEST_WAIT_MS = 5000;

type Options = {
  graphId: string;
  readGraph: () => SavedGraph;
  /** Called with the first of a row of failures. */
  onProblem: (problem: string) => void;
};

/** Saves a graph a moment after its last change. */
export function createAutoSave({ graphId, readGraph, onProblem }: Options) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let changedSince: number | null = null;

  function noteChange(): void {
    changedSince ??= Date.now();
    clearTimeout(timer);
    const waitMs = Math.min(QUIET_MS, changedSince + LONGEST_WAIT_MS - Date.now());
    timer = setTimeout(saveNow, waitMs);
  }

  async function saveNow(): Promise<void> {
    drop();
    const wasKnown = Object.hasOwn(saveProblems.getState(), graphId);
    try {
      await saveGraph(graphId, readGraph());
    } catch (error) {
      // The graph store keeps trying; once is enough to say so.
      if (!wasKnown) onProblem(errorMessage(error));
    }
  }

  /** Forgets changes that have not been saved. */
  function drop(): void {
    clearTimeout(timer);
    changedSince = null;
  }

  return {
    noteChange,
    saveNow,
    drop,
    hasChanges: () => changedSince !== null,
    async flush(): Promise<void> {
      if (changedSince !== null) await saveNow();
    },
  };
}
