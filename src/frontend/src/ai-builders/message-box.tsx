import { type KeyboardEvent, useRef } from 'react';
import { Button } from '#lib/ui/button.js';

type MessageBoxProps = {
  text: string;
  onChange: (text: string) => void;
  placeholder: string;
  isBusy: boolean;
  onSend: () => Promise<void>;
};

/** Enter sends, Shift+Enter begins a new line. */
export function MessageBox({ text, onChange, placeholder, isBusy, onSend }: MessageBoxProps) {
  const field = useRef<HTMLTextAreaElement>(null);

  const send = async () => {
    await onSend();
    field.current?.focus();
  };

  const sendByEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey) return;
    event.preventDefault();
    void send();
  };

  return (
    <div className="flex shrink-0 items-end gap-2 border-line border-t p-3">
      <textarea
        ref={field}
        // biome-ignore lint/a11y/noAutofocus: writing is what the open session is for
        autoFocus
        aria-label={placeholder}
        placeholder={placeholder}
        value={text}
        disabled={isBusy}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={sendByEnter}
        className="field-sizing-content max-h-50 min-h-15 min-w-0 flex-1 resize-none rounded-md border border-line-strong bg-ground px-3 py-2 placeholder:text-ink-faint disabled:opacity-50"
      />
      <Button look="primary" disabled={!text.trim() || isBusy} onClick={send}>
        Send
      </Button>
    </div>
  );
}
