/** The first match counts. */
const MODEL_NAMES: [RegExp, string][] = [
  [/claude-sonnet-4/, 'Claude 4 Sonnet'],
  [/claude-opus-4/, 'Claude 4 Opus'],
  [/^claude-3-5-sonnet/, 'Claude 3.5 Sonnet'],
  [/^claude-3-5-haiku/, 'Claude 3.5 Haiku'],
  [/^gpt-4o-mini/, 'GPT-4o Mini'],
  [/^gpt-4o/, 'GPT-4o'],
  [/^gpt-4/, 'GPT-4'],
  [/^gpt-3\.5/, 'GPT-3.5'],
  [/^gemini-2\.5-flash/, 'Gemini 2.5 Flash'],
  [/^gemini-1\.5-pro/, 'Gemini 1.5 Pro'],
  [/^gemini-1\.5-flash/, 'Gemini 1.5 Flash'],
];

/** What people call a model; newer ones go by their ids. */
export function findModelName(modelId: string): string | undefined {
  return MODEL_NAMES.find(([pattern]) => pattern.test(modelId))?.[1];
}
