import type { SavedGraph } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';

/** Windows that have not saved for so long are closed. */
const KEPT_WINDOWS = 20;
const KEPT_STATES = 10;

/**
 * Tells whether another window knew of what was saved here when it saved in its turn. Without that, what is new here
 * would pass for deleted there; and on a busy machine no time is long enough to tell by.
 */
export function createKnownSaves() {
  const windowId = randomId(8);
  let saves: Record<string, number> = {};
  /** What all windows had in common before each of the latest saves from here. */
  let commonBefore: SavedGraph[] = [];

  return {
    /** Returns what the state that is saved now knows of. */
    noteSave(common: SavedGraph): Record<string, number> {
      const { [windowId]: count = 0, ...others } = saves;
      const latest = Object.entries(others).slice(1 - KEPT_WINDOWS);
      saves = { ...Object.fromEntries(latest), [windowId]: count + 1 };
      commonBefore = [...commonBefore, common].slice(-KEPT_STATES);
      return saves;
    },

    /** What both windows had when the other one began to change it. */
    findCommon(theirs: SavedGraph, common: SavedGraph): SavedGraph {
      const unknown = countUnknown(theirs);
      return unknown > 0 ? (commonBefore.at(-unknown) ?? commonBefore[0] ?? common) : common;
    },

    noteTheirs(theirs: SavedGraph, common: SavedGraph): void {
      const firstUnknown = commonBefore.length - countUnknown(theirs);
      commonBefore = commonBefore.map((state, index) => (index < firstUnknown ? state : common));
      const known = saves;
      saves = { ...known };
      for (const [id, count] of Object.entries(theirs.saves ?? {}))
        saves[id] = Math.max(count, known[id] ?? 0);
    },
  };

  /** A state without a note was made by the server or elsewhere, from the newest one. */
  function countUnknown(theirs: SavedGraph): number {
    return theirs.saves ? (saves[windowId] ?? 0) - (theirs.saves[windowId] ?? 0) : 0;
  }
}
