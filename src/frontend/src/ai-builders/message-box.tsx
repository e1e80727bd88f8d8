import { type KeyboardEvent, useRef } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';

type MessageBoxProps = {
  /** Names the form that keeps what is being written, see `useForm`. */
  name: string;
  placeholder: string;
  isBusy: boolean;
  /** Answers false when the message was not kept. */
  onSend: (message: string) => Promise<boolean>;
};

/** Enter sends, Shift+Enter begins a new line. */
export function MessageBox({ name, placeholder, isBusy, onSend }: MessageBoxProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useKeptText(name);
  const message = text.trim();

  const send = async () => {
    if (!message || isBusy) return;
    setText('');
    // Whatever the user has begun to write meanwhile stays.
    if (!(await onSend(message))) setText((begun) => begun || message);
    field.current?.focus();
  };

  const sendByEnter = (event: KeyboardEvent) => {
    // While a word of Chinese or Japanese is being composed, the key belongs to it.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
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
        onChange={({ target }) => setText(target.value)}
        onKeyDown={sendByEnter}
        className="field-sizing-content max-h-50 min-h-15 min-w-0 flex-1 resize-none rounded-md border border-line-strong bg-ground px-3 py-2 placeholder:text-ink-faint disabled:opacity-50"
      />
      <Button look="primary" disabled={!message || isBusy} onClick={send}>
        Send
      </Button>
    </div>
  );
}
