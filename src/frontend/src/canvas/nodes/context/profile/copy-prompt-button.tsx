import type { MicroRendering } from '../../../../../../shared/profile.js';
import { errorMessage } from '../../../../../../shared/unknown-values.js';
import { getJson } from '../../../../lib/api.js';
import { showToast } from '../../../../lib/toast.js';
import { CopyButton } from '../../kit/copy-button.js';

type CopyPromptButtonProps = { prompt?: string; label: string; copiedLabel: string };

/** Copies the profile as a short text for other assistants. Without a prompt at hand, the server is asked for it. */
export function CopyPromptButton({ prompt, ...labels }: CopyPromptButtonProps) {
  async function loadPrompt(): Promise<string> {
    try {
      return (await getJson<MicroRendering>('/api/profile/micro-rendering')).rendering;
    } catch (error) {
      showToast(`Micro copy failed: ${errorMessage(error)}`, 5000);
      return '';
    }
  }

  return <CopyButton {...labels} text={prompt || loadPrompt} />;
}
