import { createWorkSlices } from '#base/processes/work-slices.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';

export type AccountTweets = {
  tweets: StoredEntry[];
  /** Whose tweets are imported, where the handle is that of none of them. */
  otherAccounts: string[];
};

type Account = { names: Set<string>; tweets: StoredEntry[] };

/**
 * The imported tweets of the account that the user drafts for, by the handle as they have entered it. Those of their other
 * accounts stay out: what was said in private must not turn up in public. So where it could be either, there are none.
 */
export async function findAccountTweets(
  entries: readonly StoredEntry[],
  handle: string,
): Promise<AccountTweets> {
  const accounts = await listAccounts(entries);
  const name = readAccountName(handle)?.toLowerCase();
  const named = accounts.filter(({ names }) => [...names].some((known) => known.toLowerCase() === name));
  const [only] = accounts;
  // Of some archives, nobody knows whose they are.
  const isOnly = accounts.length === 1 && (!name || only?.names.size === 0);
  const chosen = isOnly ? accounts : named;
  const others = chosen.length > 0 ? [] : accounts;
  return {
    tweets: chosen.flatMap(({ tweets }) => tweets),
    // The name that an account had last.
    otherAccounts: [...new Set(others.flatMap(({ names }) => [...names].at(-1) ?? []))],
  };
}

/** Of "@ada" and of the address of their page. Undefined for what names no account, such as "Ada of the tides". */
export function readAccountName(handle: string): string | undefined {
  return /^(?:\S*[@/])?(\w+)(?:[/?#]\S*)?$/.exec(handle.trim())?.[1];
}

export function readAuthor({ data, tags }: StoredEntry): string | null {
  return textOf(data?.twitterUsername) || tagValue(tags, 'twitter_user:') || null;
}

/** By the id of the user, as an account may have had another name before. */
async function listAccounts(entries: readonly StoredEntry[]): Promise<Account[]> {
  const accounts = new Map<string, Account>();
  const slices = createWorkSlices();
  for (const entry of entries) {
    if (slices.isOver()) await slices.next();
    if (entry.type !== 'imported_twitter_memory' || !entry.tags?.includes('source:twitter')) continue;
    const name = readAuthor(entry);
    const key = textOf(entry.data?.twitterUserId) || name?.toLowerCase() || '';
    const account = accounts.get(key) ?? { names: new Set(), tweets: [] };
    accounts.set(key, account);
    account.tweets.push(entry);
    if (name) account.names.add(name);
  }
  return [...accounts.values()];
}
