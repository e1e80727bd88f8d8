import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { useGivenBackFocus } from './use-given-back-focus.js';

type NodeTitleProps = {
  title: string;
  /** What the text field begins with, when that is not the title as it is shown. */
  editedTitle?: string;
  onRename: (title: string) => void;
};

/** The title of a node, which a press turns into a text field. */
export function NodeTitle({ title, editedTitle = title, onRename }: NodeTitleProps) {
  const [draft, setDraft] = useState<string | null>(null);
  const { leaveByKey, takeBack } = useGivenBackFocus();

  if (draft === null) {
    return (
      <button
        ref={takeBack}
        type="button"
        title={`Rename "${title}"`}
        className="flex min-w-0 flex-1 items-center gap-1.5 text-left font-medium text-ink text-sm"
        onClick={() => setDraft(editedTitle)}
      >
        <span className="truncate">{title}</span>
        <Pencil
          aria-hidden
          className="size-3 shrink-0 opacity-0 group-focus-within/node:opacity-70 group-hover/node:opacity-70"
        />
      </button>
    );
  }
  return (
    <div className="flex-1">
      <input
        ref={focus}
        aria-label="Title"
        value={draft}
        onChange={(event) => setDraft(event.target.value)}
        onBlur={() => {
          onRename(draft);
          setDraft(null);
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' && event.key !== 'Escape') return;
          leaveByKey(event);
          if (event.key === 'Enter') event.currentTarget.blur();
          else setDraft(null);
        }}
        className="nodrag nopan h-7 w-50 select-text rounded-md border border-line-strong bg-ground px-2 text-ink text-sm"
      />
    </div>
  );
}

function focus(field: HTMLInputElement | null): void {
  field?.focus();
  field?.select();
}
