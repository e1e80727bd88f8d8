import { errorMessage } from '../../../../../../shared/records.js';
import { getJson } from '../../../../lib/api.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { CopyButton } from '../../kit/copy-button.js';

type CopyPromptButtonProps = { prompt?: string; label: string; copiedLabel: string };

/** Copies the profile as a short text for other assistants. Without a prompt at hand, the server is asked for it. */
export function CopyPromptButton({ prompt, ...labels }: CopyPromptButtonProps) {
  const { showToast } = useCanvas();

  async function loadPrompt(): Promise<string> {
    try {
      return (await getJson<{ rendering: string }>('/api/profile/micro-rendering')).rendering;
    } catch (error) {
      showToast(`Micro copy failed: ${errorMessage(error)}`, 5000);
      return '';
    }
  }

  return <CopyButton {...labels} text={prompt || loadPrompt} />;
}
