import { ChevronLeft, ChevronRight, X } from 'lucide-react';
import type { FocusEvent, KeyboardEvent, Ref } from 'react';
import { IconButton } from '#lib/ui/button.js';

type FindBarProps = {
  field: Ref<HTMLInputElement>;
  /** Called when the keyboard comes to the bar, with the element that had it. */
  onEnterFrom: (place: HTMLElement) => void;
  term: string;
  /** Which match of how many the user sees. */
  position: string;
  onTermChange: (term: string) => void;
  onNext: () => void;
  onPrevious: () => void;
  onClose: () => void;
};

export function FindBar({
  field,
  onEnterFrom,
  term,
  position,
  onTermChange,
  onNext,
  onPrevious,
  onClose,
}: FindBarProps) {
  function onFocus({ currentTarget, relatedTarget }: FocusEvent): void {
    if (relatedTarget instanceof HTMLElement && !currentTarget.contains(relatedTarget))
      onEnterFrom(relatedTarget);
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Escape') onClose();
    if (event.key === 'Enter' && event.shiftKey) onPrevious();
    else if (event.key === 'Enter') onNext();
  }

  return (
    <search
      onFocus={onFocus}
      className="absolute top-46 right-4 z-10 min-[112rem]:top-15 flex items-center gap-1 rounded-md border border-line-strong bg-panel p-1 shadow-float"
    >
      <input
        ref={field}
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
        autoFocus
        value={term}
        placeholder="Find in graph..."
        aria-label="Find in graph"
        onChange={(event) => onTermChange(event.target.value)}
        onKeyDown={onKeyDown}
        className="h-7 w-55 rounded-sm bg-ground px-2 text-sm placeholder:text-ink-faint"
      />
      <output className="min-w-14 text-center text-ink-faint text-xs">{position}</output>
      <IconButton label="Previous (Shift+Enter)" size="small" onClick={onPrevious}>
        <ChevronLeft />
      </IconButton>
      <IconButton label="Next (Enter)" size="small" onClick={onNext}>
        <ChevronRight />
      </IconButton>
      <IconButton label="Close (Esc)" size="small" onClick={onClose}>
        <X />
      </IconButton>
    </search>
  );
}
