import { Check, Copy } from 'lucide-react';
import { type ComponentProps, useEffect, useState } from 'react';
import { copyText } from '../window/copy-text.js';
import { Button } from './button.js';

type CopyButtonProps = Pick<ComponentProps<typeof Button>, 'look' | 'size'> & {
  text: string;
  /** For a text that takes its formatting along; tells whether it is on the clipboard. */
  copy?: (text: string) => Promise<boolean>;
  label?: string;
  /** Shown for a moment once the text is on the clipboard. */
  copiedLabel?: string;
  copiedForMs?: number;
  /** What the console says before the reason when the clipboard cannot be written. */
  failureNote?: string;
};

export function CopyButton({
  text,
  label = 'Copy',
  copiedLabel = 'Copied',
  copiedForMs = 2000,
  failureNote,
  copy = (text) => copyText(text, failureNote),
  look,
  size = 'small',
}: CopyButtonProps) {
  const [isCopied, setIsCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setIsCopied(false), copiedForMs);
    return () => clearTimeout(timer);
  }, [isCopied, copiedForMs]);
  return (
    <Button
      look={look}
      size={size}
      // Screen readers read out the new label once the text is copied.
      aria-live="polite"
      disabled={!text}
      onClick={async () => setIsCopied(await copy(text))}
    >
      {isCopied ? <Check className={look === 'primary' ? undefined : 'text-good'} /> : <Copy />}
      {isCopied ? copiedLabel : label}
    </Button>
  );
}
