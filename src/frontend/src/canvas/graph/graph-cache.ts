import { findSpareCopies, GRAPH_CACHE_PREFIX, UNSAVED_PREFIX } from '#lib/window/graph-copies.js';
import { createRecentValues } from '#lib/window/recent-values.js';
import { forget, forgetShared, keepInBrowser, readStored, sharedKeys } from '#lib/window/storage.js';
import { nameInProfile } from '#lib/window/window-profile.js';
import type { SavedGraph } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { forgetDrafts } from './kept-drafts.js';

/**
 * Copies of graphs on this side of the server: one for each graph in local storage, which all windows of the
 * profile share, and the graphs that this window has just saved.
 */

/** Tells the other windows that the server has a newer state: what they found before may have crossed with theirs. */
export const SAVED_PREFIX = 'vesk-saved-graph-';
/** For so long a window trusts what it saved itself. */
const RECENT_MS = 10_000;

/** As texts, by the graphs' ids. */
const recentSaves = createRecentValues<string>(RECENT_MS);
const forgetListeners = new Set<(graphId: string) => void>();
const saveListeners = new Set<(graphId: string) => void>();

/**
 * Makes room in local storage, which all profiles share: removes the copies of other profiles' graphs, but for those that
 * their servers lack. Tells how many there were.
 */
export function clearGraphCache(): number {
  const copies = findSpareCopies(sharedKeys()).filter((key) => !key.startsWith(nameInProfile('')));
  for (const key of copies) forgetShared(key);
  return copies.length;
}

/** For graphs that were deleted or rewritten elsewhere: no copy, unsaved change or draft of them may come back. */
export function invalidateGraphCache(graphId: string): void {
  removeCopy(graphId);
  forgetDrafts(graphId);
  recentSaves.forget(graphId);
  for (const listener of forgetListeners) listener(graphId);
}

export function onGraphInvalidated(listener: (graphId: string) => void): void {
  forgetListeners.add(listener);
}

/** For when another window or the server itself has changed the graph. */
export function forgetRecentSave(graphId: string): void {
  recentSaves.forget(graphId);
}

export function recentlySaved(graphId: string): SavedGraph | null {
  const text = recentSaves.read(graphId);
  return text === null ? null : JSON.parse(text);
}

export function noteSaved(graphId: string, text: string): void {
  recentSaves.note(graphId, text);
  // Another window may have kept a newer state meanwhile, which the server lacks until that one's request ends.
  if ((readStored(GRAPH_CACHE_PREFIX + graphId) ?? text) === text) forget(UNSAVED_PREFIX + graphId);
  // The event is all that matters.
  keepInBrowser(nameInProfile(SAVED_PREFIX + graphId), 'now');
  forget(SAVED_PREFIX + graphId);
  for (const listener of saveListeners) listener(graphId);
}

/** Calls the listener whenever this window has saved a graph, until the returned function is called. */
export function onGraphSaved(listener: (graphId: string) => void): () => void {
  saveListeners.add(listener);
  return () => saveListeners.delete(listener);
}

/** Also false when local storage cannot be read. */
export function isCopyUnsaved(graphId: string): boolean {
  return readStored(UNSAVED_PREFIX + graphId) !== null;
}

/** Whether the unsaved copy is older than this page, so that the graph may have gone on elsewhere since. */
export function isCopyLeftOver(graphId: string): boolean {
  return isCopyUnsaved(graphId) && Number(readStored(UNSAVED_PREFIX + graphId)) < performance.timeOrigin;
}

/**
 * The application may have run at another port or in another browser meanwhile, whose pages did not see the copy. It
 * would take the place of all that was done there.
 */
export function dropOutdatedCopy(graphId: string, savedAt: number): void {
  const keptAt = Number(readStored(UNSAVED_PREFIX + graphId));
  if (isCopyLeftOver(graphId) && keptAt < savedAt) forget(UNSAVED_PREFIX + graphId);
}

/** When something was last written in the copy, as far as it tells; null without one. */
export function findCopyTime(graphId: string): number | null {
  const copy = readCopy(graphId);
  if (!Array.isArray(copy?.nodes)) return null;
  const keptAt = Number(readStored(UNSAVED_PREFIX + graphId));
  return copy.nodes
    .flatMap(({ data }) => [data?.timestamp, data?.createdAt])
    .reduce((latest, time) => Math.max(latest, Date.parse(textOf(time)) || 0), keptAt);
}

export function readCopyText(graphId: string): string | null {
  const text = readStored(GRAPH_CACHE_PREFIX + graphId);
  return text === 'undefined' || text === 'null' ? null : text;
}

export function readCopy(graphId: string): SavedGraph | null {
  const text = readCopyText(graphId);
  if (!text) return null;
  try {
    // The graph store is the only writer of these keys.
    return JSON.parse(text) as SavedGraph;
  } catch (error) {
    console.error(`[graphStore] The local copy of graph ${graphId} cannot be read:`, error);
    return null;
  }
}

/** Keeps what the server has answered; a full storage costs only speed. */
export function keepAnsweredCopy(graphId: string, graph: SavedGraph): void {
  try {
    localStorage.setItem(nameInProfile(GRAPH_CACHE_PREFIX + graphId), JSON.stringify(graph));
  } catch (error) {
    console.warn('[graphStore] localStorage setItem failed:', error);
  }
}

/** Keeps what is on its way to the server, at the cost of copies that the server has already. */
export function keepUnsavedCopy(graphId: string, text: string): void {
  // The mark comes first: other windows read the copy as soon as it changes.
  const isKept =
    keepInBrowser(nameInProfile(UNSAVED_PREFIX + graphId), String(Date.now())) &&
    keepInBrowser(nameInProfile(GRAPH_CACHE_PREFIX + graphId), text);
  if (isKept) return;
  console.warn('[graphStore] localStorage setItem failed; continuing with server persistence');
  // Under the mark, an older copy would pass for the newest state.
  removeCopy(graphId);
}

function removeCopy(graphId: string): void {
  forget(GRAPH_CACHE_PREFIX + graphId);
  forget(UNSAVED_PREFIX + graphId);
}
