import { getJson } from '#lib/server/api.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import type { MicroRendering } from '#shared/profile/profile.js';
import { CopyButton } from '../../kit/copy-button.js';

type CopyPromptButtonProps = { prompt?: string; label: string; copiedLabel: string };

/** Copies the profile as a short text for other assistants. Without a prompt at hand, the server is asked for it. */
export function CopyPromptButton({ prompt, ...labels }: CopyPromptButtonProps) {
  async function loadPrompt(): Promise<string> {
    try {
      return (await getJson<MicroRendering>('/api/profile/micro-rendering')).rendering;
    } catch (error) {
      toastFailure(error, 'Micro copy failed');
      return '';
    }
  }

  return <CopyButton {...labels} text={prompt || loadPrompt} />;
}
