/*
 * An editor whose text belongs to the caller: each change is reported at once, so closing has
 * nothing left to save. It closes on Escape, on Ctrl or Cmd with Enter, or when the focus goes
 * elsewhere.
 */
import type { KeyboardEvent } from 'react';

type ContextTextEditorProps = {
  text: string;
  placeholder: string;
  onChange: (text: string) => void;
  leaveByKey: (event: KeyboardEvent) => void;
  onClose: () => void;
};

export function ContextTextEditor({
  text,
  placeholder,
  onChange,
  leaveByKey,
  onClose,
}: ContextTextEditorProps) {
  function onKeyDown(event: KeyboardEvent): void {
    // Comes before the check, so that no keystroke, not just the closing ones, bubbles up to key
    // handlers around the field.
    event.stopPropagation();
    const isDone = event.key === 'Enter' && (event.ctrlKey || event.metaKey);
    if (event.key !== 'Escape' && !isDone) return;
    leaveByKey(event);
    onClose();
  }

  return (
    <textarea
      ref={focus}
      dir="auto"
      aria-label="Context text"
      placeholder={placeholder}
      value={text}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={onKeyDown}
      onBlur={onClose}
      className="nodrag nopan nowheel block min-h-25 w-full cursor-text resize-y select-text rounded-md border border-line-strong bg-ground px-2.5 py-2 font-mono text-ink text-xs placeholder:text-ink-faint focus-visible:border-(--node-hue) focus-visible:outline-(--node-hue) focus-visible:outline-1 focus-visible:outline-offset-0"
    />
  );
}

/** With the caret at the end, and without moving the canvas. */
function focus(field: HTMLTextAreaElement | null): void {
  // Declared outside the component, it stays the same ref on each render, so React calls it on
  // mounting and, with null, on removal. A new function each time would throw the caret to the end
  // after every letter.
  field?.focus({ preventScroll: true });
  field?.setSelectionRange(field.value.length, field.value.length);
}
