import type { SavedGraph } from '#shared/graph/graph-records.js';
import { isOutdated, isWithin, KEPT_WINDOWS, type Saves } from '#shared/graph/known-saves.js';
import { randomId } from '#shared/values/random-id.js';
import { joinTexts } from './join-texts.js';
import { type Graph, mergeGraphs, summarise } from './merge-changes.js';

/** `isMore` tells whether the other window lacks something of the graph. */
type Merged = { graph: Graph; isMore: boolean };

const KEPT_STATES = 20;
/** After so many states in a row that nobody can place, the other window cannot place ours either. */
const MOST_STRANGE_STATES = 4;

/**
 * What this window knows of the graph in others. To merge their states, it has to tell what both had in common when the other
 * one saved. Without that, what is new here would pass for deleted there; and on a busy machine no time is long enough to
 * tell by.
 */
export function createSharedGraph() {
  const windowId = randomId(8);
  let saves: Saves = {};
  /** What the others have as soon as they take over what was saved here. */
  let common: Graph = { nodes: [], edges: [] };
  /** The latest states that were saved or taken over here. */
  let states: { saves: Saves; graph: Graph }[] = [];
  let strangeStates = 0;

  function keep(graph: Graph, knownSaves: Saves): void {
    states = [...states, { saves: knownSaves, graph }].slice(-KEPT_STATES);
  }

  function noteTheirs(theirs: Saves, next: Graph): void {
    const known = saves;
    saves = { ...known };
    for (const [id, count] of Object.entries(theirs)) saves[id] = Math.max(count, known[id] ?? 0);
    common = next;
    keep(common, saves);
  }

  /** A state without a note was made by the server or elsewhere, from the newest one. */
  function findCommon(theirs: Saves | undefined): Graph | undefined {
    return theirs ? states.findLast((state) => isWithin(state.saves, theirs))?.graph : common;
  }

  /** Ends with all that a state of `known` on has become, here and there. */
  function mergeSince(known: Graph, { saves: theirSaves, nodes, edges }: SavedGraph, ours: Graph): Merged {
    const news = { nodes, edges };
    strangeStates = 0;
    const join = (own: Graph) =>
      mergeGraphs(known, { ...own, nodes: joinTexts(known.nodes, own.nodes, nodes) }, news);
    const graph = join(ours);
    keep(news, theirSaves ?? saves);
    noteTheirs(theirSaves ?? {}, known === common ? news : join(common));
    // Saved here or not, the other window lacks it, and has saved last.
    const isMore = summarise([...graph.nodes, ...graph.edges]) !== summarise([...nodes, ...edges]);
    return { graph, isMore };
  }

  return {
    /** Another object after each save. */
    getCommon: () => common,

    /** Takes the graph as it was loaded, and as it is shown. */
    begin: (loaded: SavedGraph, shown: Graph) => noteTheirs(loaded.saves ?? {}, shown),

    /** Returns what the state that is saved now knows of. */
    noteSave(graph: Graph): Saves {
      const { [windowId]: count = 0, ...others } = saves;
      const latest = Object.entries(others).slice(1 - KEPT_WINDOWS);
      saves = { ...Object.fromEntries(latest), [windowId]: count + 1 };
      common = graph;
      keep(graph, saves);
      return saves;
    },

    /** Joins what another window has saved with what is here. */
    merge(theirs: SavedGraph, ours: Graph): Merged {
      const { saves: theirSaves, nodes, edges } = theirs;
      const news = { nodes, edges };
      // A slow request has put it in the place of a newer state.
      if (theirSaves && isOutdated(theirSaves, saves)) return { graph: ours, isMore: true };
      const known = findCommon(theirSaves);
      // Nothing here tells who has changed or deleted what, so all that either has stays. The other window can tell, and joins
      // the two anew.
      if (!known) {
        // Otherwise the two would answer each other without end.
        if (++strangeStates > MOST_STRANGE_STATES) noteTheirs(theirSaves ?? {}, news);
        return { graph: mergeGraphs({ nodes: [], edges: [] }, ours, news), isMore: true };
      }
      return mergeSince(known, theirs, ours);
    },

    /** The same with a state from another computer, where no window is open that could join the two in its turn. */
    mergeFromOutside(theirs: SavedGraph, ours: Graph): Merged {
      return mergeSince(findCommon(theirs.saves) ?? { nodes: [], edges: [] }, theirs, ours);
    },
  };
}
