const OWN_NAMES: ReadonlySet<string | undefined> = new Set(['user', 'human', undefined]);
/** What the user has said to their phone names it, "mobile-dev_1a2b3c4d". */
const PHONE = 'mobile-';

/** Whether a record names the user as who wrote it, or nobody. */
export function isOwnName(name: string | undefined): boolean {
  return OWN_NAMES.has(name) || Boolean(name?.startsWith(PHONE));
}
