/*
 * Shows the suggestions of one type under a heading that folds them away. SuggestionGroup holds
 * whether it is open and spreads each suggestion into a SuggestionItem, which draws severity,
 * reason and the texts before and after. All fields are strings, so an empty one is what stands
 * for a missing one.
 */
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { classNames } from '#lib/ui/class-names.js';
import { type Suggestion, suggestionCategoryLabel } from './suggestion-category.js';

/** The suggestions of one kind. */
export function SuggestionGroup({ type, suggestions }: { type: string; suggestions: Suggestion[] }) {
  // Each group starts open and folds by itself. Folding unmounts the items, but they hold no state
  // that could be lost.
  const [isOpen, setIsOpen] = useState(true);
  return (
    <section>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex items-center gap-2 rounded-sm py-1 text-sm"
      >
        <ChevronRight
          aria-hidden
          className={classNames('size-4 text-ink-faint transition-transform', isOpen && 'rotate-90')}
        />
        <span className="font-medium">{suggestionCategoryLabel(type)}</span>
        <span className="text-ink-faint">· {suggestions.length}</span>
      </button>
      {isOpen && (
        <ul className="ml-6 flex flex-col gap-4 py-2">
          {suggestions.map((suggestion, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a list that never changes
            <SuggestionItem key={index} {...suggestion} />
          ))}
        </ul>
      )}
    </section>
  );
}

function SuggestionItem({ severity, reason, original, suggested }: Suggestion) {
  // The comparison is exact: 'high' gives 'bad', 'medium' gives 'sun', and everything else, such
  // as 'low', 'High' or an empty string, gives 'neutral'. The badge shows the word itself, or
  // 'note' where it is empty.
  const tone = severity === 'high' ? 'bad' : severity === 'medium' ? 'sun' : 'neutral';
  // Shared by the old and the new text. Line breaks in them are kept, and a very long word wraps
  // instead of running out of the box.
  const box = 'whitespace-pre-wrap break-words rounded-sm px-2 py-1';
  return (
    <li className="flex flex-col gap-1.5 text-sm">
      <div className="flex items-start gap-2.5">
        <Badge tone={tone}>{severity || 'note'}</Badge>
        <p className="min-w-0 break-words text-ink-soft italic">{reason || '(no reason provided)'}</p>
      </div>
      {original && <del className={classNames(box, 'bg-bad/10 text-ink-soft')}>{original}</del>}
      {suggested && <ins className={classNames(box, 'bg-good/10 no-underline')}>{suggested}</ins>}
      {!original && !suggested && (
        <p className="text-ink-faint text-xs">No before/after text provided — reason-only note.</p>
      )}
    </li>
  );
}
