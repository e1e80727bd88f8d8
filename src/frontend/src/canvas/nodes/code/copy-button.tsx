import { Check, Copy } from 'lucide-react';
import { useState } from 'react';
import { copyText } from '../../../lib/copy-text.js';
import { NodeButton } from '../kit/node-button.js';

const COPIED_SHOWN_MS = 2000;

export function CopyButton({ title, text }: { title: string; text: string }) {
  const [isCopied, setIsCopied] = useState(false);
  async function copy(): Promise<void> {
    if (!text || !(await copyText(text))) return;
    setIsCopied(true);
    setTimeout(() => setIsCopied(false), COPIED_SHOWN_MS);
  }
  return (
    <NodeButton look="quiet" className="px-1!" title={title} aria-label={title} onClick={() => void copy()}>
      {isCopied ? <Check role="img" aria-label="Copied" className="text-good" /> : <Copy aria-hidden />}
    </NodeButton>
  );
}
