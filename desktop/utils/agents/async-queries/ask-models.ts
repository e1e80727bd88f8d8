import type { AsyncQuery, AsyncQueryResult } from '#shared/chat/async-query.js';
import { CHAT_PATHS, type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import { errorMessage, isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { NO_TEXT_NOTICE } from '../../models/chat/no-text-notice.js';
import { apiFetch } from '../../system/http/api-fetch.js';

/** In the order of the results. */
const TARGETS = [
  { key: 'gpt', provider: 'openai' },
  { key: 'claude', provider: 'anthropic' },
  { key: 'gemini', provider: 'google' },
] as const;

const SYNTHESIS = 'async-query-synthesis';

/** By it the activity log tells these calls from those of the agents themselves. */
export const ASYNC_QUERY_SOURCE = 'async-query';

type Answer = { text: string; toolCallCount: number; model?: string; error?: string };

/** The program that asks, as it named itself. */
export type Asker = { clientId?: string | null };

/** Puts the question to all models at once. A model that fails leaves a result that says so. */
export async function askModels(
  { message, targetModels }: AsyncQuery,
  asker: Asker,
): Promise<AsyncQueryResult[]> {
  const asked = TARGETS.filter(({ key }) => targetModels.includes(key));
  return Promise.all(
    asked.map(async ({ provider }) => {
      // The provider's route chooses by the settings, and names who has answered. This stands for one that failed.
      const model = PROVIDERS[provider].defaultModel;
      const startedAtMs = performance.now();
      try {
        const answer = await ask(provider, message, 'async-query-fanout', asker);
        return { model, provider, ...answer, latencyMs: Math.round(performance.now() - startedAtMs) };
      } catch (error) {
        return { model, provider, text: `Error: ${errorMessage(error)}`, latencyMs: 0, toolCallCount: 0 };
      }
    }),
  );
}

/** Has the answers brought together. Never rejects. */
export async function synthesizeAnswers(
  message: string,
  results: AsyncQueryResult[],
  asker: Asker,
): Promise<string> {
  const prompt = [
    `You are synthesizing the responses of several AI models to this question: "${message}"`,
    ...results.map(({ provider, text, error }) => `### ${provider}\n${text || `(No answer: ${error})`}`),
    'Write a concise synthesis that highlights where they agree, where they disagree, and the best combined answer.',
  ].join('\n\n');
  try {
    const { text, error } = await ask('openai', prompt, SYNTHESIS, asker);
    return text || !error ? text : `Synthesis failed: ${error}`;
  } catch (error) {
    return `Synthesis failed: ${errorMessage(error)}`;
  }
}

async function ask(
  provider: CloudProvider,
  question: string,
  feature: string,
  { clientId }: Asker,
): Promise<Answer> {
  const response = await apiFetch(CHAT_PATHS[provider], {
    method: 'POST',
    headers: {
      'content-type': 'application/json',
      // Without it, the memory would keep the agent's words as the user's own.
      'x-kestrelbay-actor': 'external-ai',
      'x-kestrelbay-agent-source': ASYNC_QUERY_SOURCE,
      ...(clientId && { 'x-kestrelbay-client-id': clientId }),
    },
    body: JSON.stringify({
      messages: [{ role: 'user', content: question }],
      toolMode: 'none',
      feature,
      // The answers are remembered already, each with the question that was really asked.
      noMemoryCapture: feature === SYNTHESIS,
    }),
  });
  const reply = recordOf(await response.json());
  const turns = listOf(reply.processedTurns).filter(isRecord);
  const said = turns.find(({ type, content }) => type === 'assistantText' && content !== NO_TEXT_NOTICE);
  const text = textOf(said?.content);
  const model = textOf(recordOf(reply.context).model);
  const problem = text
    ? reply.truncated === true && 'The answer was too long and broke off'
    : textOf(reply.error) || textOf(reply.notice);
  return {
    text,
    toolCallCount: turns.filter(({ type }) => type === 'toolCall').length,
    ...(model && { model }),
    ...(problem && { error: problem }),
  };
}
