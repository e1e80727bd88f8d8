import { Check, Copy } from 'lucide-react';
import { useState } from 'react';
import { errorMessage } from '../../../../../../shared/records.js';
import { getJson } from '../../../../lib/api.js';
import { copyText } from '../../../../lib/copy-text.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';

const COPIED_SHOWN_MS = 2000;

type CopyPromptButtonProps = { prompt?: string; label: string; copiedLabel: string };

/** Copies the profile as a short text for other assistants. Without a prompt at hand, the server is asked for it. */
export function CopyPromptButton({ prompt, label, copiedLabel }: CopyPromptButtonProps) {
  const { showToast } = useCanvas();
  const [isCopied, setIsCopied] = useState(false);

  async function copy(): Promise<void> {
    try {
      const text = prompt || (await getJson<{ rendering: string }>('/api/profile/micro-rendering')).rendering;
      if (!(await copyText(text))) throw new Error('The clipboard cannot be written');
      setIsCopied(true);
      setTimeout(() => setIsCopied(false), COPIED_SHOWN_MS);
    } catch (error) {
      showToast(`Micro copy failed: ${errorMessage(error)}`, 5000);
    }
  }

  return (
    <NodeIconButton
      icon={isCopied ? Check : Copy}
      label={isCopied ? copiedLabel : label}
      className={isCopied ? 'px-1! text-good!' : 'px-1!'}
      onClick={() => void copy()}
    />
  );
}
