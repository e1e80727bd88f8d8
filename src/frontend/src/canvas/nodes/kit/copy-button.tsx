import { Check, Copy } from 'lucide-react';
import { useState } from 'react';
import { copyText } from '#lib/window/copy-text.js';
import { NodeIconButton } from './node-icon-button.js';

const COPIED_SHOWN_MS = 2000;

type CopyButtonProps = {
  label: string;
  copiedLabel?: string;
  /** Can be asked for when it is needed; an empty text is not copied. */
  text: string | (() => Promise<string>);
  copy?: (text: string) => Promise<boolean>;
};

export function CopyButton({ label, copiedLabel = label, text, copy = copyText }: CopyButtonProps) {
  const [isCopied, setIsCopied] = useState(false);
  async function copyNow(): Promise<void> {
    const copied = typeof text === 'string' ? text : await text();
    if (!copied || !(await copy(copied))) return;
    setIsCopied(true);
    setTimeout(() => setIsCopied(false), COPIED_SHOWN_MS);
  }
  return (
    <NodeIconButton
      icon={isCopied ? Check : Copy}
      label={isCopied ? copiedLabel : label}
      className={isCopied ? 'px-1! text-good!' : 'px-1!'}
      onClick={() => void copyNow()}
    />
  );
}
