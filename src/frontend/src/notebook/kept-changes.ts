import { isRecord } from '../../../shared/unknown-values.js';
import { forget, readStored, store, storedKeys } from '../lib/storage.js';
import type { Location } from './notebook-requests.js';

/** What the user has made of a page. What they have not touched is missing, since others may have changed it. */
export type PageChanges = { title?: string; content?: string; breadcrumb?: Location };

type KeptChanges = {
  /** As the page was when it was opened. */
  title: string;
  breadcrumb: Location;
  changes: PageChanges;
  /** `hashText` of the text that the changed one grew from. */
  baseHash: string;
};

type Page = { profileId: string; pageId: string };

/** Lies on this computer until the server has answered: no crash takes away what was typed. */
export function keepChanges(page: Page, kept: KeptChanges): void {
  store(keyOf(page), JSON.stringify(kept));
}

export function forgetChanges(page: Page): void {
  const key = keyOf(page);
  if (readStored(key) !== null) forget(key);
}

/** All that has never reached the server, of whichever page. */
export function listKeptChanges(): (Page & { kept: KeptChanges })[] {
  return storedKeys().flatMap((key) => {
    const [, profileId, pageId] = /^kestrelbay-draft:([^/]+)\/notebook:(.+)$/.exec(key) ?? [];
    const kept = pageId && readKept(key);
    return profileId && pageId && kept ? [{ profileId, pageId, kept }] : [];
  });
}

function readKept(key: string): KeptChanges | null {
  try {
    const kept: unknown = JSON.parse(readStored(key) ?? 'null');
    const isWhole = isRecord(kept) && isRecord(kept.changes) && isRecord(kept.breadcrumb);
    // Written by `keepChanges`, and by nobody else.
    return isWhole ? (kept as KeptChanges) : null;
  } catch {
    return null;
  }
}

function keyOf({ profileId, pageId }: Page): string {
  return `kestrelbay-draft:${profileId}/notebook:${pageId}`;
}
