/** How a conversation is refused that is longer than the model can hold. */
const WORDINGS = [
  // Anthropic. Its second one reads "input length and `max_tokens` exceed context limit".
  'prompt is too long',
  // OpenAI, and llama.cpp with "the available context size".
  'exceeds? (the )?(available )?context',
  'maximum context length',
  'input tokens exceed',
  // By one request alone, where an account has few tokens a minute.
  'request too large for',
  // Google
  'input token count',
  'payload size exceeds',
  // xAI
  'maximum prompt length',
  // llama.cpp, in the middle of its work
  'context size has been exceeded',
];

const TOO_LONG = new RegExp(WORDINGS.join('|'), 'i');

/** True when a shorter conversation may pass where this one did not. */
export function isPromptTooLong(error: unknown): boolean {
  const { status, code }: { status?: unknown; code?: unknown } = Object(error);
  return status === 413 || code === 'context_length_exceeded' || TOO_LONG.test(String(error));
}
