import { useEffect } from 'react';
import { isRecord } from '#shared/values/unknown-values.js';
import { isChangedHere } from '../server/own-changes.js';
import { answers, knownAnswer } from '../server/use-answer.js';
import { OFFERED_MS } from '../window/offer-undo.js';
import { followBegunForms, forgetForm, listBegunForms, markLost, readBegunForm } from './begun-forms.js';
import { isSame } from './merge-values.js';

/**
 * What a form belongs to may go while the user writes in it: another window, the phone or a model deletes it, or moves it
 * to another list. The form vanishes with it, and `LostText` then shows what the user has written. One that vanishes while its
 * item stays as it was is not lost: it opens again with the item.
 */

/** How many components show each form now. */
const shownForms = new Map<string, number>();

/** By then, a save that has itself changed the screen is over. */
const SAVED_MS = 1000;

/** The forms of what the user has just deleted or put away, with what forgets them. */
const leaving = new Map<string, ReturnType<typeof setTimeout>>();

export function useShownForm(name: string): void {
  useEffect(() => {
    const count = (change: number) => shownForms.set(name, (shownForms.get(name) ?? 0) + change);
    count(1);
    stay(name);
    markLost(name, false);
    return () => void count(-1);
  }, [name]);
}

function loseLater(name: string, { isGone = false } = {}): void {
  if (leaving.has(name)) return;
  setTimeout(() => {
    const hasText = listTexts(readBegunForm(name)?.changes).length > 0;
    if (!hasText || shownForms.get(name)) return;
    if (!isChangedHere(idOf(name))) markLost(name, true);
    else if (isGone) leave(name);
  }, SAVED_MS);
}

/** Whoever deletes something or puts it away is done with it. Until then they may take that back, and go on writing. */
function leave(name: string): void {
  stay(name);
  const forget = () => {
    leaving.delete(name);
    forgetForm(name);
  };
  leaving.set(name, setTimeout(forget, OFFERED_MS));
}

function stay(name: string): void {
  clearTimeout(leaving.get(name));
  leaving.delete(name);
}

/** All that was written in the fields of a form. */
export function listTexts(value: unknown): string[] {
  if (typeof value === 'string') return value.trim() ? [value] : [];
  if (Array.isArray(value)) return value.flatMap(listTexts);
  return isRecord(value) ? Object.values(value).flatMap(listTexts) : [];
}

/** What each begun form belongs to, as it was last listed. It stays in memory: it may hold secrets. */
const items = new Map<string, unknown>();

answers.getQueryCache().subscribe((event) => {
  if (event.type !== 'updated' || event.action.type !== 'success') return;
  const [path] = event.query.queryKey;
  for (const name of listBegunForms()) if (readBegunForm(name)?.listedIn === path) lookFor(name);
});

// What a closed window has left may belong to something that has gone since. A list that no screen shows may be older.
followBegunForms((name) => {
  items.delete(name);
  const query = answers.getQueryCache().find({ queryKey: [readBegunForm(name)?.listedIn] });
  if (query?.isActive() && !query.state.isInvalidated && query.state.fetchStatus === 'idle') lookFor(name);
});

function lookFor(name: string): void {
  const path = readBegunForm(name)?.listedIn;
  const listing = path && knownAnswer(path);
  if (!listing) return;
  const item = findItem(listing, idOf(name));
  if (!item) loseLater(name, { isGone: true });
  else stay(name);
  if (item && shownForms.get(name) && items.has(name) && !isSame(item, items.get(name))) {
    // The screen is drawn anew in a timer of its own, which is set at the end of this task and so runs before this one.
    queueMicrotask(() => setTimeout(() => shownForms.get(name) || loseLater(name)));
  }
  items.set(name, item);
}

/** The answer that lists what the form belongs to, such as that of all to-dos for "to-do/abc". */
export function findListing(name: string): string | undefined {
  const id = idOf(name);
  const shown = id ? answers.getQueryCache().findAll({ type: 'active' }) : [];
  const path = shown.find(({ state }) => findItem(state.data, id))?.queryKey[0];
  return typeof path === 'string' ? path : undefined;
}

/** The id of what the form belongs to; empty for that of something new. */
function idOf(name: string): string {
  return name.includes('/') ? name.slice(name.lastIndexOf('/') + 1) : '';
}

function findItem(value: unknown, id: string): unknown {
  if (Array.isArray(value)) {
    for (const entry of value) {
      const found = isRecord(entry) && (entry.id === id ? entry : findItem(entry, id));
      if (found) return found;
    }
  } else if (isRecord(value)) {
    for (const part of Object.values(value)) {
      const found = findItem(part, id);
      if (found) return found;
    }
  }
  return undefined;
}
