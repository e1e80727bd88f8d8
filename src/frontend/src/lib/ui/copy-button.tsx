import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { copyText } from '../copy-text.js';
import { Button } from './button.js';

type CopyButtonProps = {
  text: string;
  label?: string;
  /** Shown for a moment once the text is on the clipboard. */
  copiedLabel?: string;
};

const COPIED_SHOWN_MS = 2000;

export function CopyButton({ text, label = 'Copy', copiedLabel = 'Copied' }: CopyButtonProps) {
  const [isCopied, setIsCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setIsCopied(false), COPIED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  return (
    <Button size="small" onClick={async () => setIsCopied(await copyText(text))}>
      {isCopied ? <Check className="text-good" /> : <Copy />}
      <span role="status">{isCopied ? copiedLabel : label}</span>
    </Button>
  );
}
