import { cutText } from '../../../src/shared/cut-text.js';
import { redactPIIText } from '../../utils/redaction/redact-pii.js';
import type { MemoryServices } from '../pipeline-context.js';

const MAX_HYPOTHESES = 3;
const MIN_LENGTH = 12;
/** Vector search reads little more of a query. */
const MAX_LENGTH = 480;
const MAX_MESSAGE_LENGTH = 500;
const MAX_TOKENS = 260;

/** Small models, in the order in which they are asked. */
const CLOUD_MODELS = [
  { provider: 'openai', model: 'gpt-4o-mini', temperature: 0.6 },
  { provider: 'anthropic', model: 'claude-haiku-4-5' },
] as const;

type WriterServices = Pick<
  MemoryServices,
  'debugLog' | 'localInference' | 'usageLog' | 'providers' | 'settingsManager'
>;

/**
 * Has a small model guess how the memory reads that the user asks for: a guess lies closer to it than the question.
 * Answers an empty list when no model can.
 */
export function createHypothesisWriter(services: WriterServices) {
  const { debugLog, localInference, usageLog, providers, settingsManager } = services;
  const models = [
    askLocalModel,
    ...CLOUD_MODELS.map((choice) => (prompt: string) => askCloudModel(choice, prompt)),
  ];

  return async function generateHydeHypotheses(userMessage: string): Promise<string[]> {
    const prompt = writePrompt(userMessage);
    for (const ask of models) {
      try {
        const text = (await ask(prompt))?.trim();
        if (text) return readHypotheses(text);
      } catch {
        debugLog('[Memory] a model wrote no hypotheses');
      }
    }
    return [];
  };

  async function askLocalModel(prompt: string): Promise<string | null | undefined> {
    return localInference?.simpleGenerate(prompt, MAX_TOKENS);
  }

  async function askCloudModel(choice: (typeof CLOUD_MODELS)[number], prompt: string): Promise<string> {
    const { provider, ...request } = choice;
    if (!providers.hasKey(provider)) return '';
    const { text, ...call } = await providers.generateOnce({
      ...request,
      // As in the chat itself, whose text this is.
      prompt: settingsManager.getSettings().redactPII ? redactPIIText(prompt) : prompt,
      maxTokens: MAX_TOKENS,
    });
    void usageLog.recordUsage({ ...call, route: 'hyde-recall', feature: 'hyde-recall' });
    return text;
  }
}

function writePrompt(userMessage: string): string {
  return `A user is trying to recall a specific past memory from their OWN conversations/projects, but their description is vague — it could plausibly be about several different topics. Write up to THREE DISTINCT hypotheses for what that remembered content might actually SAY. Each must take a DIFFERENT angle/topic (not rephrasings of one another), written AS the remembered content using concrete, specific terms — 1-2 sentences, under 200 characters each. Do NOT restate the question. Output each hypothesis on its own line prefixed with "- ".

User is asking: "${cutText(userMessage, MAX_MESSAGE_LENGTH)}"

Hypotheses:`;
}

function readHypotheses(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.replace(/^\s*[-*•\d.)]+\s*/, '').trim())
    .filter((line) => line.length >= MIN_LENGTH)
    .slice(0, MAX_HYPOTHESES)
    .map((line) => cutText(line, MAX_LENGTH));
}
