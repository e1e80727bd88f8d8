import { ChevronDown, ChevronUp, Search, X } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { MAX_MATCHES, MIN_TERM_LENGTH } from './find-matches.js';
import { type FindListener, useFind } from './use-find.js';

type ContentFindBarProps = {
  /** The text as it is shown. */
  content: string;
  /** Told what to mark, and which mark is the current one. */
  onFind: FindListener;
  /** What the text was found by. */
  initialQuery?: string;
  initialMatch?: number;
};

const BAR_LOOK = 'flex h-7 items-center rounded-md border border-line';

/** Finds words within one text. Whoever shows the text marks them. */
export function ContentFindBar(props: ContentFindBarProps) {
  const find = useFind(props);
  if (!find.isOpen) {
    return (
      <button
        type="button"
        onClick={find.open}
        className={`${BAR_LOOK} min-w-0 gap-1.5 px-2 text-ink-faint text-xs hover:border-line-strong hover:text-ink-soft`}
      >
        <Search aria-hidden className="size-3.5 shrink-0" />
        <span className="truncate">Click to search within this content...</span>
      </button>
    );
  }

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter') find.step(1);
    else if (event.key === 'Escape') find.close();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    // Below the title and its buttons, where there is room for what is typed.
    <search className={`${BAR_LOOK} order-last basis-full gap-1 bg-panel`}>
      <Search aria-hidden className="ml-2.5 size-4 shrink-0 text-ink-faint" />
      <input
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
        autoFocus={find.wasAskedFor}
        aria-label="Find in this text"
        placeholder="Find..."
        value={find.text}
        onChange={(event) => find.setText(event.target.value)}
        onKeyDown={onKeyDown}
        className="min-w-0 flex-1 rounded-sm bg-transparent px-1 text-sm outline-none placeholder:text-ink-faint"
      />
      <span role="status" className="shrink-0 px-1 text-ink-faint text-xs tabular-nums">
        {describeCount(find)}
      </span>
      {find.total > 1 && (
        <>
          <IconButton label="Previous match" size="small" onClick={() => find.step(-1)}>
            <ChevronUp />
          </IconButton>
          <IconButton label="Next match" size="small" onClick={() => find.step(1)}>
            <ChevronDown />
          </IconButton>
        </>
      )}
      <IconButton label="Close search" size="small" onClick={find.close}>
        <X />
      </IconButton>
    </search>
  );
}

function describeCount({ text, current, total, isCounted }: ReturnType<typeof useFind>): string {
  const length = text.trim().length;
  if (length === 0) return '';
  if (length < MIN_TERM_LENGTH) return '3+ chars';
  if (total === 0) return isCounted ? 'No matches' : '';
  return `${current} / ${total}${total >= MAX_MATCHES ? '+' : ''}`;
}
