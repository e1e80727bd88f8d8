import { useEffect } from 'react';
import { isRecord } from '#shared/values/unknown-values.js';
import { answers, knownAnswer } from '../server/use-answer.js';
import { followBegunForms, listBegunForms, markLost, readBegunForm } from './begun-forms.js';

/**
 * What a form belongs to may go while the user writes in it: another window, the phone or a model deletes it, or moves it
 * to another list. The form vanishes with it, and `LostText` then shows what the user has written.
 */

/** How many components show each form now. */
const shownForms = new Map<string, number>();

/** By then, a save that has itself changed the screen is over. */
const SAVED_MS = 1000;

export function useShownForm(name: string): void {
  useEffect(() => {
    const count = (change: number) => shownForms.set(name, (shownForms.get(name) ?? 0) + change);
    count(1);
    markLost(name, false);
    return () => {
      count(-1);
      if (news.includes(readBegunForm(name)?.listedIn)) loseLater(name);
    };
  }, [name]);
}

function loseLater(name: string): void {
  setTimeout(() => {
    const hasText = listTexts(readBegunForm(name)?.changes).length > 0;
    if (hasText && !shownForms.get(name)) markLost(name, true);
  }, SAVED_MS);
}

/** All that was written in the fields of a form. */
export function listTexts(value: unknown): string[] {
  if (typeof value === 'string') return value.trim() ? [value] : [];
  if (Array.isArray(value)) return value.flatMap(listTexts);
  return isRecord(value) ? Object.values(value).flatMap(listTexts) : [];
}

/** The addresses of changed answers that the screen is following now. */
const news: unknown[] = [];

answers.getQueryCache().subscribe((event) => {
  if (event.type !== 'updated' || event.action.type !== 'success') return;
  const [path] = event.query.queryKey;
  // The first answer follows from what the user has opened or chosen.
  if (event.query.isActive() && event.query.state.dataUpdateCount > 1) {
    news.push(path);
    // The screen is drawn anew in a timer of its own, which is set at the end of this task and so runs before this one.
    queueMicrotask(() => setTimeout(() => news.shift()));
  }
  for (const name of listBegunForms()) if (readBegunForm(name)?.listedIn === path) lookFor(name);
});

// What a closed window has left may belong to something that has gone since.
followBegunForms(lookFor);

function lookFor(name: string): void {
  const path = readBegunForm(name)?.listedIn;
  const listing = path && knownAnswer(path);
  if (listing && !isListed(listing, idOf(name))) loseLater(name);
}

/** The answer that lists what the form belongs to, such as that of all to-dos for "to-do/abc". */
export function findListing(name: string): string | undefined {
  const id = idOf(name);
  const shown = id ? answers.getQueryCache().findAll({ type: 'active' }) : [];
  const path = shown.find(({ state }) => isListed(state.data, id))?.queryKey[0];
  return typeof path === 'string' ? path : undefined;
}

/** The id of what the form belongs to; empty for that of something new. */
function idOf(name: string): string {
  return name.includes('/') ? name.slice(name.lastIndexOf('/') + 1) : '';
}

function isListed(value: unknown, id: string): boolean {
  if (Array.isArray(value))
    return value.some((entry) => isRecord(entry) && (entry.id === id || isListed(entry, id)));
  return isRecord(value) && Object.values(value).some((part) => isListed(part, id));
}
