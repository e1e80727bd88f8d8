import type OpenAI from 'openai';
import { findServingModel } from '#shared/models/serving-model.js';

/** OpenAI's own client, or one that answers like it. */
export type ChatClient = Pick<OpenAI, 'chat'>;

type ChatRequest = {
  model?: string;
  system: string;
  prompt: string;
  maxTokens?: number;
  temperature?: number;
};

/** These refuse a temperature, and their thoughts would take up a limit that was meant for the answer. */
const REASONING_MODEL = /^(o\d|gpt-([5-9]|\d\d))/;

/** With the key in `OPENAI_API_KEY`; throws when there is none. */
export async function openChatClient(): Promise<ChatClient> {
  const { OpenAI } = await import('openai');
  return new OpenAI({ maxRetries: 0, logLevel: 'off' });
}

/** The trimmed text of the answer, which may be empty. */
export async function askChatModel(
  client: ChatClient,
  { model = chosenModel(), system, prompt, maxTokens, temperature }: ChatRequest,
): Promise<string> {
  const serving = findServingModel(model, new Date().toISOString().slice(0, 10));
  const { choices } = await client.chat.completions.create({
    model: serving,
    messages: [
      { role: 'system', content: system },
      { role: 'user', content: prompt },
    ],
    ...(!REASONING_MODEL.test(serving) && { max_completion_tokens: maxTokens, temperature }),
  });
  return choices[0]?.message.content?.trim() ?? '';
}

function chosenModel(): string {
  return process.env.CHAT_MODEL || 'gpt-4o-mini';
}
