import { X } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { FieldFrame } from './field.js';

type TagInputProps = {
  label: string;
  tags: readonly string[];
  onChange: (tags: string[]) => void;
  hint?: ReactNode;
  maxTags?: number;
};

// What ends a tag, also the comma that Chinese keyboards write.
const SEPARATOR = /[,，\n]/;

/** Several short texts, each ended with Enter or a comma. What is left in the field counts as well. */
export function TagInput({ label, tags, onChange, hint, maxTags = Number.POSITIVE_INFINITY }: TagInputProps) {
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  const isFull = tags.length >= maxTags;

  const add = (written: string) => {
    const next = [...tags];
    for (const tag of written.split(SEPARATOR).map((part) => part.trim())) {
      const isKnown = next.some((known) => known.toLowerCase() === tag.toLowerCase());
      if (tag && !isKnown && next.length < maxTags) next.push(tag);
    }
    setText('');
    if (next.length > tags.length) onChange(next);
  };

  const remove = (index: number) => {
    onChange(tags.filter((_, place) => place !== index));
    input.current?.focus();
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // The Enter that ends the composing of a Chinese word is no end of the tag.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter' || SEPARATOR.test(event.key)) {
      event.preventDefault();
      add(text);
    }
    if (event.key === 'Backspace' && text === '' && tags.length > 0) remove(tags.length - 1);
  };

  const onPaste = (event: ClipboardEvent) => {
    const pasted = event.clipboardData.getData('text');
    if (!SEPARATOR.test(pasted)) return;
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
          onChange={(event) => setText(event.target.value)}
          onKeyDown={onKeyDown}
          onPaste={onPaste}
          onBlur={() => add(text)}
          className="h-6 min-w-24 flex-1 bg-transparent px-1 outline-none"
        />
      </div>
    </FieldFrame>
  );
}
