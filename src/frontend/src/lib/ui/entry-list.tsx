import { X } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useRemoval } from '../forms/use-removal.js';
import { Button, IconButton } from './button.js';

type EntryListProps<Entry> = {
  /** What one of them is called, such as "note". */
  noun: string;
  addLabel: string;
  entries: readonly Entry[];
  onChange: (entries: Entry[]) => void;
  /** What a new one begins with. */
  blank: Entry;
  /** What the user knows an entry by; nothing for one in which nothing was written. */
  nameOf: (entry: Entry) => string;
  max?: number;
  /** The fields of an entry. */
  children: (entry: Entry, change: (entry: Entry) => void, number: number) => ReactNode;
};

/** Entries of a form that the user types one below the other, adds and removes. */
export function EntryList<Entry>(props: EntryListProps<Entry>) {
  const { noun, addLabel, entries, onChange, blank, max = Number.POSITIVE_INFINITY, children } = props;
  const list = useRef<HTMLDivElement>(null);
  const removeEntry = useRemoval(props);

  function add(): void {
    flushSync(() => onChange([...entries, blank]));
    list.current?.lastElementChild?.querySelector<HTMLElement>('input, textarea')?.focus();
  }

  function remove(index: number): void {
    flushSync(() => removeEntry(index));
    // Never on the next button of this kind: whoever is typing would remove one entry with each word.
    const { children = [] } = list.current ?? {};
    const next = children[Math.min(index, children.length - 1)] ?? list.current;
    if (next instanceof HTMLElement) next.focus();
  }

  return (
    <div className="flex flex-col gap-2">
      <div ref={list} tabIndex={-1} className="flex flex-col gap-3 outline-none">
        {entries.map((entry, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they have no other identity while they are typed
          <div key={index} tabIndex={-1} className="flex items-start gap-1">
            {children(entry, (changed) => onChange(entries.with(index, changed)), index + 1)}
            <IconButton label={`Remove ${noun} ${index + 1}`} onClick={() => remove(index)}>
              <X />
            </IconButton>
          </div>
        ))}
      </div>
      {entries.length < max && (
        <Button size="small" className="self-start" onClick={add}>
          + {addLabel}
        </Button>
      )}
    </div>
  );
}
