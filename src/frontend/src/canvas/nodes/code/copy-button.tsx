/*
 * Copies a text and shows a check mark for two seconds afterwards.
 */
import { Check, Copy } from 'lucide-react';
import { useState } from 'react';
import { copyText } from '../../../lib/copy-text.js';
import { NodeIconButton } from '../kit/node-icon-button.js';

const COPIED_SHOWN_MS = 2000;

export function CopyButton({ label, text }: { label: string; text: string }) {
  const [isCopied, setIsCopied] = useState(false);
  async function copy(): Promise<void> {
    // Empty text is not copied, and a copy that reports failure leaves the icon as it was, so the
    // check mark appears only after success.
    if (!text || !(await copyText(text))) return;
    setIsCopied(true);
    setTimeout(() => setIsCopied(false), COPIED_SHOWN_MS);
  }
  return (
    <NodeIconButton
      icon={isCopied ? Check : Copy}
      label={label}
      className={isCopied ? 'px-1! text-good!' : 'px-1!'}
      onClick={() => void copy()}
    />
  );
}
