import type OpenAI from 'openai';

/** OpenAI's own client, or one that answers like it. */
export type ChatClient = Pick<OpenAI, 'chat'>;

type ChatRequest = {
  model?: string;
  system: string;
  prompt: string;
  maxTokens?: number;
  temperature?: number;
};

/** These take no temperature and refuse a request with one. */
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
  const { choices } = await client.chat.completions.create({
    model,
    messages: [
      { role: 'system', content: system },
      { role: 'user', content: prompt },
    ],
    ...(maxTokens !== undefined && { max_completion_tokens: maxTokens }),
    ...(temperature !== undefined && !REASONING_MODEL.test(model) && { temperature }),
  });
  return choices[0]?.message.content?.trim() ?? '';
}

function chosenModel(): string {
  return process.env.CHAT_MODEL || 'gpt-4o-mini';
}
