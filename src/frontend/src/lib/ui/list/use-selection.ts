import { useMemo, useRef, useState } from 'react';

export type Selection = {
  /** The ticked rows that are listed now, in their order. */
  keys: string[];
  total: number;
  has: (key: string) => boolean;
  /** Ticks or clears a row. With `upToHere`, so are all rows between it and the last one that was ticked or cleared. */
  toggle: (key: string, upToHere?: boolean) => void;
  selectAll: () => void;
  /** Ticks these rows and no others, also those that are not listed yet. */
  select: (keys: readonly string[]) => void;
  clear: () => void;
};

/** Which rows of a list are ticked, for actions on many of them. What leaves the list counts no longer. */
export function useSelection(keys: readonly string[], tickedAtFirst: readonly string[] = []): Selection {
  const [ticked, setTicked] = useState<ReadonlySet<string>>(() => new Set(tickedAtFirst));
  const lastToggled = useRef<string | null>(null);
  const listed = useMemo(() => keys.filter((key) => ticked.has(key)), [keys, ticked]);

  return {
    keys: listed,
    total: keys.length,
    has: (key) => ticked.has(key),
    toggle: (key, upToHere) => {
      const start = upToHere && lastToggled.current !== null ? keys.indexOf(lastToggled.current) : -1;
      const isTicked = start < 0 ? !ticked.has(key) : ticked.has(keys[start]!);
      const end = keys.indexOf(key);
      const changed = start < 0 ? [key] : keys.slice(Math.min(start, end), Math.max(start, end) + 1);
      const next = new Set(ticked);
      for (const each of changed) isTicked ? next.add(each) : next.delete(each);
      lastToggled.current = key;
      setTicked(next);
    },
    selectAll: () => setTicked(new Set(keys)),
    select: (wanted) => setTicked(new Set(wanted)),
    clear: () => setTicked(new Set()),
  };
}
