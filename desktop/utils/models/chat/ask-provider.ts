import type { CloudProvider } from '../../../../src/shared/models/catalog.js';
import { errorMessage, isRecord, listOf, recordOf, textOf } from '../../../../src/shared/unknown-values.js';
import { apiFetch } from '../../system/http/api-fetch.js';
import { NO_TEXT_NOTICE } from './no-text-notice.js';

type ProviderQuestion = {
  provider: CloudProvider;
  /** Only to tell how it may think: the provider's route answers with the model of the settings. */
  model: string;
  system: string;
  prompt: string;
  maxTokens: number;
  /** What the usage log books the call under. */
  feature: string;
  timeoutMs: number;
  /** Whether it thinks before it writes, as far as it can. By default, every model does that has room for both. */
  thinks?: boolean;
};

/** The error is for the user to read. The text is empty where the model wrote none. */
export type ProviderAnswer = { text: string } | { error: string };

export const CHAT_PATHS: Record<CloudProvider, string> = {
  anthropic: '/api/claude-chat',
  openai: '/api/gpt-chat',
  google: '/api/gemini-chat',
  xai: '/api/grok-chat',
};

/** Has a provider's own chat write one long text, with much thought and no tools. Never rejects. */
export async function askProvider(question: ProviderQuestion): Promise<ProviderAnswer> {
  const { provider, model, system, prompt, maxTokens, feature, timeoutMs } = question;
  const { thinks = mayThink(provider, model) } = question;
  try {
    const response = await apiFetch(CHAT_PATHS[provider], {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      signal: AbortSignal.timeout(timeoutMs),
      body: JSON.stringify({
        messages: [
          { role: 'system', content: system },
          { role: 'user', content: prompt },
        ],
        currentGraphId: null,
        currentProjectId: null,
        toolMode: 'none',
        skipMemoryBundle: true,
        // The prompt is the application's own: remembered, it would pass for something that the user has said.
        noMemoryCapture: true,
        feature,
        genOptions: { maxTokens, effort: 'high', adaptiveThinking: thinks },
      }),
    });
    return readAnswer(await response.json());
  } catch (error) {
    const isTimeout = error instanceof DOMException && error.name === 'TimeoutError';
    return { error: isTimeout ? 'timed out' : errorMessage(error) };
  }
}

function readAnswer(value: unknown): ProviderAnswer {
  const reply = recordOf(value);
  const text = listOf(reply.processedTurns)
    .filter(isRecord)
    .flatMap(({ type, content }) => (type === 'assistantText' ? textOf(content) : []))
    .filter((part) => part !== NO_TEXT_NOTICE)
    .join('\n');
  const reason = textOf(reply.error) || textOf(reply.notice);
  return text.trim() === '' && reason ? { error: reason } : { text: text.trim() };
}

/** Smaller models of Anthropic can think until nothing of their output limit is left for the answer. */
export function mayThink(provider: CloudProvider, model: string): boolean {
  return provider !== 'anthropic' || /fable|opus/i.test(model);
}
