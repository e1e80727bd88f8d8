import type { KeyboardEvent } from 'react';

type PromptBoxProps = {
  value: string;
  onChange: (text: string) => void;
  onSend: () => void;
  placeholder: string;
  isDisabled?: boolean;
};

/** Where a message is written. Enter sends it, Shift+Enter breaks the line. */
export function PromptBox({ value, onChange, onSend, placeholder, isDisabled }: PromptBoxProps) {
  function onKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || event.shiftKey) return;
    event.preventDefault();
    onSend();
  }

  return (
    <textarea
      dir="auto"
      aria-label={placeholder}
      placeholder={placeholder}
      disabled={isDisabled}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={onKeyDown}
      className="nodrag nopan nowheel min-h-20 w-full flex-1 cursor-text resize-none select-text rounded-md border border-line-strong bg-ground px-2.5 py-2 text-base text-ink placeholder:text-ink-faint focus-visible:border-(--node-hue) focus-visible:outline-(--node-hue) focus-visible:outline-1 focus-visible:outline-offset-0 disabled:border-line disabled:text-ink-soft"
    />
  );
}
