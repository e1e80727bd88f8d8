import type { ClipboardEvent, KeyboardEvent } from 'react';
import { sendJson } from '#lib/server/api.js';
import type { PastedText } from '#shared/jobs/consent.js';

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
      onPaste={tellPasted}
      className="nodrag nopan nowheel min-h-20 w-full flex-1 cursor-text resize-none select-text rounded-md border border-line-strong bg-ground px-2.5 py-2 text-base text-ink placeholder:text-ink-faint focus-visible:border-(--node-hue) focus-visible:outline-(--node-hue) focus-visible:outline-1 focus-visible:outline-offset-0 disabled:border-line disabled:text-ink-soft"
    />
  );
}

/** Others may have written it, so that it names no place for the user. A single word is as good as typed. */
function tellPasted({ clipboardData }: ClipboardEvent): void {
  const text = clipboardData.getData('text/plain').trim();
  if (!/\s/.test(text)) return;
  // Without it, a model is only asked about less.
  void sendJson('POST', '/api/pasted-texts', { text } satisfies PastedText).catch(() => {});
}
