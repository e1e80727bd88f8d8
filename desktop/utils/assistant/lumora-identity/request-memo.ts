import { recordOf, textOf } from '../../../../src/shared/unknown-values.js';
import { apiFetch } from '../../system/http/api-fetch.js';

export type MemoQuestion = {
  system: string;
  prompt: string;
  /** The tag that the usage log counts the call under. */
  feature: string;
  /** In whose voice the text is wanted; without it, the model for background work writes. */
  targetGenus?: string;
  /** The project that the text is about. */
  currentProjectId?: string;
  signal?: AbortSignal;
};

/**
 * Has a model write by itself, mostly in Lumora's name. The text is empty when none came of it, for which `status` and
 * `error` tell the reason; rejects when nothing was answered.
 */
export async function requestMemo({ system, prompt, signal, ...question }: MemoQuestion) {
  const response = await apiFetch('/api/memo/generate', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      messages: [
        { role: 'system', content: system },
        { role: 'user', content: prompt },
      ],
      ...question,
      // What is remembered of the user would sway what she says about herself.
      skipMemoryBundle: true,
    }),
    signal,
  });
  const { memo, model, provider, error } = recordOf(await response.json().catch(() => null));
  return {
    memo: textOf(memo).trim(),
    model: textOf(model) || null,
    provider: textOf(provider) || null,
    status: response.status,
    error: textOf(error) || null,
  };
}
