import type { ProviderChatReply } from '../../../../src/shared/chat-reply.js';
import { apiFetch } from '../../system/http/api-fetch.js';
import { Refusal } from '../../system/http/refusal.js';

type BioQuestion = { system: string; prompt: string; feature: 'bio-generate' | 'bio-refine' };

/**
 * Has the application's own chat write a bio. Anything but a whole text is refused with a message for the user, so that it
 * never takes the place of their draft.
 */
export async function callChat(
  { system, prompt, feature }: BioQuestion,
  emptyMessage: string,
): Promise<string> {
  const response = await apiFetch('/api/chat', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      messages: [
        { role: 'system', content: system },
        { role: 'user', content: prompt },
      ],
      currentGraphId: null,
      currentProjectId: null,
      skipMemoryBundle: true,
      feature,
      // The prompt repeats what is known of the user. Remembered, it would pass for something that they have said.
      noMemoryCapture: true,
    }),
  });
  if (!response.ok) {
    const body = await response.text().catch(() => '');
    throw new Error(`Chat returned HTTP ${response.status}: ${body.slice(0, 200)}`);
  }
  const reply: ProviderChatReply = await response.json();
  if (reply.failed) throw new Refusal(502, reply.error || emptyMessage);
  if (reply.truncated) {
    throw new Refusal(
      502,
      'The model reached the limit of what it can write at once, and the end of the text is missing. Your draft is unchanged: try a shorter length or another model.',
    );
  }
  const text = stripLlmPreface(reply.fullText || joinTexts(reply));
  if (!text) throw new Refusal(502, emptyMessage);
  return text;
}

function joinTexts({ processedTurns }: ProviderChatReply): string {
  return processedTurns.flatMap((turn) => (turn.type === 'assistantText' ? [turn.content] : [])).join('\n');
}

/** What models write around a text in spite of all requests. */
function stripLlmPreface(text: string): string {
  return text
    .trim()
    .replace(/^```(?:markdown|md|text)?\s*\n/i, '')
    .replace(/\n```\s*$/, '')
    .replace(/^here(?:'s| is)[^\n]*:\s*\n+/i, '')
    .replace(/^(?:bio|revised draft|draft|about|about us)\s*:\s*(?:\n|$)/i, '')
    .trim();
}
