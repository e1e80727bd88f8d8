/**
 * Sync services put copies beside what two computers have changed: `boat (Ana's conflicted copy).json` or `boat-LAPTOP.json`
 * beside `boat.json`. Shown, they would double everything, and what one deletes would stay there. For files that are
 * named by ids: of two titles, "Boat" and "Boat-Trip", neither is a copy.
 */
export function withoutSyncCopies(names: readonly string[]): string[] {
  const known = new Set(names.map(withoutEnding));
  return names.filter((name) => !isCopy(withoutEnding(name), known));
}

const withoutEnding = (name: string) => name.replace(/\.[^.]+$/, '');

/** What is called `boat-trip` is no copy of `boat`: only computers and notes have capitals or blanks there. */
function isCopy(name: string, known: ReadonlySet<string>): boolean {
  return Array.from(name.matchAll(/ \(|-/g)).some(
    ({ index }) => known.has(name.slice(0, index)) && /[A-Z ]/.test(name.slice(index)),
  );
}
