import { X } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { endsEntry, splitEntries } from '../forms/split-entries.js';
import { tellLeftOut } from '../forms/tell-left-out.js';
import { countOf } from '../words/count-of.js';
import { FieldFrame } from './field.js';

type TagInputProps = {
  label: string;
  tags: readonly string[];
  onChange: (tags: string[]) => void;
  hint?: ReactNode;
  maxTags?: number;
};

/** Several short texts, each ended with Enter or a comma. What is left in the field counts as well. */
export function TagInput({ label, tags, onChange, hint, maxTags = Number.POSITIVE_INFINITY }: TagInputProps) {
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  const isFull = tags.length >= maxTags;

  const add = (written: string) => {
    const all = [...tags];
    for (const tag of splitEntries(written)) {
      const isKnown = all.some((known) => known.toLowerCase() === tag.toLowerCase());
      if (!isKnown) all.push(tag);
    }
    const next = all.slice(0, Math.max(maxTags, tags.length));
    const leftOut = all.slice(next.length);
    setText('');
    if (next.length > tags.length) onChange(next);
    if (leftOut.length > 0)
      tellLeftOut(countOf(maxTags, 'entry', 'entries'), leftOut.length, leftOut.join(', '));
  };

  // Many a comma is part of what is composed, and no key of its own.
  const take = (written: string) => (endsEntry(written) ? add(written) : setText(written));

  const remove = (index: number) => {
    onChange(tags.filter((_, place) => place !== index));
    input.current?.focus();
  };

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter') {
      event.preventDefault();
      add(text);
    }
    if (event.key === 'Backspace' && text === '' && tags.length > 0) remove(tags.length - 1);
  };

  const onPaste = (event: ClipboardEvent) => {
    const pasted = event.clipboardData.getData('text');
    if (!endsEntry(pasted) && !isFull) return;
    event.preventDefault();
    add(text + pasted);
  };

  return (
    <FieldFrame id={id} label={label} hint={hint}>
      <div className="flex min-h-9 flex-wrap items-center gap-1.5 rounded-md border border-line-strong bg-ground px-2 py-1 has-[input:focus-visible]:outline-2 has-[input:focus-visible]:outline-sun has-[input:focus-visible]:outline-offset-2 hover:border-ink-faint">
        {tags.map((tag, index) => (
          <span
            key={tag}
            className="flex min-w-0 max-w-full items-center gap-1 rounded-sm bg-raised pl-2 text-ink-soft text-sm leading-6"
          >
            <span className="truncate" title={tag}>
              {tag}
            </span>
            <button
              type="button"
              aria-label={`Remove ${tag}`}
              title="Remove"
              onClick={() => remove(index)}
              className="flex size-6 shrink-0 items-center justify-center rounded-sm text-ink-faint hover:bg-line hover:text-ink [&_svg]:size-3.5"
            >
              <X />
            </button>
          </span>
        ))}
        <input
          ref={input}
          id={id}
          aria-describedby={hint ? `${id}-note` : undefined}
          value={text}
          readOnly={isFull}
          onChange={({ target, nativeEvent }) =>
            (nativeEvent as InputEvent).isComposing ? setText(target.value) : take(target.value)
          }
          onCompositionEnd={({ currentTarget }) => take(currentTarget.value)}
          onKeyDown={onKeyDown}
          onPaste={onPaste}
          onBlur={() => add(text)}
          className="h-6 min-w-24 flex-1 bg-transparent px-1 outline-none"
        />
      </div>
    </FieldFrame>
  );
}
