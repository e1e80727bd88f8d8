/*
 * Shows a node's title as a button and swaps it for a text field while the user renames it. The
 * draft alone decides which of the two is drawn. Leaving the field writes the label through the
 * canvas, and the new title then comes back as a prop.
 */
import { type LucideIcon, Pencil } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { useCanvas } from '../../controller/canvas-context.js';

type EditableHeaderProps = {
  nodeId: string;
  icon: LucideIcon;
  title: string;
  isBypassed?: boolean;
  children?: ReactNode;
};

/** The top line of a node that the user can name. */
export function EditableHeader({ nodeId, icon: Icon, title, isBypassed, children }: EditableHeaderProps) {
  const canvas = useCanvas();
  // Null means that nobody is editing; an empty text is a draft like any other.
  const [draft, setDraft] = useState<string | null>(null);

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>): void {
    event.stopPropagation();
    // While an input method composes characters, Enter and Escape belong to it and must not end
    // the editing.
    if (event.nativeEvent.isComposing) return;
    // Enter only takes the focus away; the blur then calls keep, so the label is written in one
    // place.
    if (event.key === 'Enter') event.currentTarget.blur();
    if (event.key === 'Escape') setDraft(null);
  }

  function keep(): void {
    // An unchanged draft writes nothing. An empty one is a change and is written; the header shows
    // "Untitled" for an empty title.
    if (draft !== null && draft !== title) canvas.updateNodeData(nodeId, { label: draft });
    setDraft(null);
  }

  return (
    <header className="flex h-9 shrink-0 items-center gap-2 whitespace-nowrap border-line border-b px-3 text-ink-faint text-xs">
      <Icon aria-hidden className="size-4 shrink-0 text-(--node-hue)" />
      {draft === null ? (
        <h3 className="min-w-8 flex-auto font-medium text-ink text-sm">
          <button
            type="button"
            title="Edit label"
            onClick={() => setDraft(title)}
            className="group/title flex max-w-full items-center gap-1.5"
          >
            <span className="truncate">{title || 'Untitled'}</span>
            <Pencil
              aria-hidden
              className="size-3 shrink-0 text-ink-faint opacity-0 group-hover/title:opacity-100 group-focus-visible/title:opacity-100"
            />
          </button>
        </h3>
      ) : (
        <input
          ref={focus}
          aria-label="Label"
          value={draft}
          onChange={(event) => setDraft(event.target.value)}
          onKeyDown={onKeyDown}
          onBlur={keep}
          className="nodrag h-6 min-w-8 flex-auto rounded-sm border border-line-strong bg-ground px-1.5 text-ink text-sm"
        />
      )}
      {children}
      {isBypassed && <span className="shrink-0 font-semibold text-grok tracking-wide">BYPASSED</span>}
    </header>
  );
}

/** Without moving the canvas. */
function focus(field: HTMLInputElement | null): void {
  // React calls this when the field appears, and with null when it goes. Being the same function
  // in each render matters: an inline one would run again at every keystroke.
  field?.focus({ preventScroll: true });
}
