type NodeTextAreaProps = {
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
  /** Ctrl+Enter, or Cmd+Enter. */
  onSubmit?: () => void;
  rows?: number;
  /** False for a text that is one of several things to fill in. */
  takesFocus?: boolean;
};

/** A short text within a node. Keys that are pressed in it do nothing to the canvas. */
export function NodeTextArea({
  placeholder,
  value,
  onChange,
  onSubmit,
  rows = 2,
  takesFocus = true,
}: NodeTextAreaProps) {
  return (
    <textarea
      ref={takesFocus ? focus : undefined}
      rows={rows}
      dir="auto"
      aria-label={placeholder}
      placeholder={placeholder}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
        event.preventDefault();
        onSubmit?.();
      }}
      className="nodrag nopan nowheel w-full cursor-text resize-none select-text rounded-md border border-line-strong bg-ground px-2.5 py-1.5 text-ink text-sm placeholder:text-ink-faint"
    />
  );
}

/** Without moving the canvas. */
function focus(field: HTMLTextAreaElement | null): void {
  field?.focus({ preventScroll: true });
}
