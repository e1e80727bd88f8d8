import type { Ref } from 'react';
import { highlightMatches } from '#lib/markdown/highlight-matches.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';

type ContextTextViewProps = {
  text: string;
  placeholder: string;
  takeBack: Ref<HTMLDivElement>;
  onEdit: () => void;
};

/** The text to read. An empty one takes a single press: there is nothing in it to select. */
export function ContextTextView({ text, placeholder, takeBack, onEdit }: ContextTextViewProps) {
  const { term } = useCanvasSearch();
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: the text within a button could not be selected */}
      <div
        ref={takeBack}
        role="button"
        tabIndex={0}
        aria-label="Edit context text"
        onClick={text ? undefined : onEdit}
        onDoubleClick={onEdit}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          event.preventDefault();
          event.stopPropagation();
          onEdit();
        }}
        className="nodrag nopan min-h-20 cursor-text select-text whitespace-pre-wrap break-words rounded-md"
      >
        {text ? highlightMatches(text, term) : <span className="text-ink-faint italic">{placeholder}</span>}
      </div>
      {text && <p className="mt-2 text-ink-faint text-xs">{text.length} characters · Double-click to edit</p>}
    </>
  );
}
