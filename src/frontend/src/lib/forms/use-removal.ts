import { useEffect, useRef } from 'react';
import { shortenText } from '#shared/texts/cut-text.js';
import { useLatest } from '../ui/use-latest.js';
import { offerUndo } from '../window/offer-undo.js';

type RemovalOptions<Entry> = {
  entries: readonly Entry[];
  onChange: (entries: Entry[]) => void;
  /** What the user knows an entry by; nothing for one in which nothing was written. */
  nameOf: (entry: Entry) => string;
  max?: number;
};

/**
 * Removes an entry of a list that is being typed. The key for a blank presses a button as well, so whoever typed on one field
 * too far gets back what they wrote.
 */
export function useRemoval<Entry>(options: RemovalOptions<Entry>): (index: number) => void {
  const latest = useLatest(options);
  const endings = useRef<(() => void)[]>([]);
  // Once the form is saved or given up, there is nothing left to put it back into.
  useEffect(() => () => endings.current.forEach((end) => void end()), []);

  return (index) => {
    const { entries, onChange, nameOf } = latest.current;
    const removed = entries[index]!;
    onChange(entries.toSpliced(index, 1));
    const name = nameOf(removed).trim();
    if (!name) return;
    const putBack = () => {
      const { entries, onChange, max = Number.POSITIVE_INFINITY } = latest.current;
      if (entries.length >= max) throw new Error(`There are ${max} others by now.`);
      onChange(entries.toSpliced(index, 0, removed));
    };
    endings.current.push(
      offerUndo(`“${shortenText(name, 60)}” is removed.`, putBack, { label: 'Take back' }),
    );
  };
}
