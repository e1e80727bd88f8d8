/*
 * Reads from the query of a pull which contents the snapshot is to carry in full, with an upper
 * limit for each comma-separated list.
 */
import type { Request } from 'express';
import { textOf } from '#shared/values/unknown-values.js';
import type { PullOptions } from '../../utils/sync/phone/down/collect-down-domains.js';

/** What the phone wants in full, as the query lists it. */
export function readPullOptions(query: Request['query']): PullOptions {
  return {
    bookclubBootstrap: readList(query.bookclubBootstrap, 20),
    galaxyWanted: query.galaxyWanted === '1' || query.galaxyWanted === 'true',
    mobileChatsWanted: readList(query.mobileChatsWanted, 60),
    mobileNotesWanted: readList(query.mobileNotesWanted, 200),
    mobileBackupWanted: readList(query.mobileBackupWanted, 20),
    newsWanted: readList(query.newsWanted, 30),
  };
}

function readList(value: unknown, maxItems: number): string[] {
  const items = textOf(value).split(',');
  // The limit counts what is left after blanks are dropped: with a limit of 2, `a, ,b,c` gives a
  // and b.
  return items
    .map((item) => item.trim())
    .filter(Boolean)
    .slice(0, maxItems);
}
