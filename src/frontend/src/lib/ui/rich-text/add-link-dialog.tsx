/*
 * Asks for the words and the address of a link and hands both to `onConfirm`. The form is mounted
 * only while the dialog is open, so its fields start from the initial values at each opening. What
 * is typed stays in the form's own state until a submit with an allowed address; then `onConfirm`
 * runs before `onClose`.
 */
import { useEffect, useRef, useState } from 'react';
import { isLinkAllowed } from '#shared/values/outside-address.js';
import { Button } from '../button.js';
import { Dialog } from '../dialog.js';
import { TextField } from '../field.js';

type AddLinkDialogProps = {
  isOpen: boolean;
  initialText?: string;
  initialUrl?: string;
  onClose: () => void;
  onConfirm: (text: string, url: string) => void;
};

const FOCUS_DELAY_MS = 100;

export function AddLinkDialog({ isOpen, initialText = '', initialUrl = '', ...rest }: AddLinkDialogProps) {
  return (
    isOpen && (
      // With another text or address to begin with, the form begins anew.
      <LinkForm key={`${initialText}\n${initialUrl}`} {...{ initialText, initialUrl, ...rest }} />
    )
  );
}

function LinkForm({
  initialText,
  initialUrl,
  onClose,
  onConfirm,
}: Required<Omit<AddLinkDialogProps, 'isOpen'>>) {
  const [text, setText] = useState(initialText);
  const [url, setUrl] = useState(initialUrl);
  const address = url.trim();
  const isRefused = !isLinkAllowed(address);
  const form = useRef<HTMLFormElement>(null);
  // Runs once for each mounted form: the address gets selected, so that typing replaces it. A form
  // that goes away sooner clears its timer.
  useEffect(() => {
    const timer = setTimeout(() => {
      form.current?.querySelector<HTMLInputElement>('[type="url"]')?.select();
    }, FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);

  return (
    <Dialog isOpen title="Add Link" width="small" onClose={onClose}>
      <form
        ref={form}
        className="flex flex-col gap-4 pb-4"
        onSubmit={(event) => {
          event.preventDefault();
          // The editor may stand in another form, which must not be sent off with this one.
          event.stopPropagation();
          // The button is disabled only for an empty address, so a refused one does get here and
          // has to be stopped.
          if (!address || isRefused) return;
          onConfirm(text.trim() || address, address);
          onClose();
        }}
      >
        <TextField
          label="Link Text"
          placeholder="Link text (optional)"
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
        <TextField
          type="url"
          label="URL *"
          placeholder="https://example.org/article"
          value={url}
          error={isRefused ? 'An address that runs or shows something by itself cannot be linked.' : null}
          onChange={(event) => setUrl(event.target.value)}
        />
        <footer className="flex justify-end gap-2">
          <Button onClick={onClose}>Cancel</Button>
          <Button type="submit" look="primary" disabled={!address}>
            Add Link
          </Button>
        </footer>
      </form>
    </Dialog>
  );
}
