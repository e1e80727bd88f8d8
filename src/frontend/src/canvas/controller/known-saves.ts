import type { SavedGraph } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';

type Graph = Pick<SavedGraph, 'nodes' | 'edges'>;
/** How often each window has saved the graph, as far as a state of it knows. Who has saved last stands last. */
type Saves = Record<string, number>;

/** Windows that have not saved for so long are closed. */
const KEPT_WINDOWS = 20;
const KEPT_STATES = 20;

/**
 * Tells what this window and another one had in common when the other one saved. Without that, what is new here would
 * pass for deleted there; and on a busy machine no time is long enough to tell by.
 */
export function createKnownSaves() {
  const windowId = randomId(8);
  let saves: Saves = {};
  /** The latest states of the graph that were saved or taken over here. */
  let states: { saves: Saves; graph: Graph }[] = [];

  function keep(graph: Graph, knownSaves: Saves): void {
    states = [...states, { saves: knownSaves, graph }].slice(-KEPT_STATES);
  }

  return {
    /** Returns what the state that is saved now knows of. */
    noteSave(graph: Graph): Saves {
      const { [windowId]: count = 0, ...others } = saves;
      const latest = Object.entries(others).slice(1 - KEPT_WINDOWS);
      saves = { ...Object.fromEntries(latest), [windowId]: count + 1 };
      keep(graph, saves);
      return saves;
    },

    /** Whether all that is in this state is known here, and more: a slow request has put it in the place of a newer one. */
    isOutdated({ saves: theirs }: SavedGraph): boolean {
      return theirs !== undefined && isWithin(theirs, saves) && !isWithin(saves, theirs);
    },

    /**
     * The newest state that both windows know, or an empty one: then all that either has stays. A state without a note was
     * made by the server or elsewhere, from the newest one.
     */
    findCommon({ saves: theirs }: SavedGraph, newest: Graph): Graph {
      if (!theirs) return newest;
      const shared = states.findLast((state) => isWithin(state.saves, theirs));
      return shared?.graph ?? { nodes: [], edges: [] };
    },

    /** `common` is what the other window has as soon as it takes over what was saved here. */
    noteTheirs({ saves: theirs = saves }: SavedGraph, graph: Graph, common: Graph): void {
      keep(graph, theirs);
      const known = saves;
      saves = { ...known };
      for (const [id, count] of Object.entries(theirs)) saves[id] = Math.max(count, known[id] ?? 0);
      keep(common, saves);
    },
  };
}

/** Whether one state knows of all saves that the other knows of. The oldest may have been forgotten there. */
function isWithin(saves: Saves, others: Saves): boolean {
  const latest = Object.entries(saves).slice(-KEPT_WINDOWS / 2);
  return latest.every(([id, count]) => count <= (others[id] ?? 0));
}
