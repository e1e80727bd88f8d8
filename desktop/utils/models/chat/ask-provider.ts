import { CHAT_PATHS } from '#shared/models/catalog.js';
import { findModelRules } from '#shared/models/find-model-rules.js';
import { resolveModelProvider } from '../model-id/model-id.js';
import { NoTextError } from '../model-policy/no-text-error.js';
import type { TextRequest, WriteText, WrittenText } from '../model-policy/write-text.js';
import { chooseOutputLimit } from '../model-rounds/output-limit.js';
import { describeProviderIdentity } from './provider-identity.js';

type ProviderQuestion = Omit<TextRequest, 'functionKey' | 'cloudModel' | 'route'> & {
  /** A cloud model's id. */
  model: string;
};

const MAX_OUTPUT_TOKENS = 32_768;

/** Has a provider's model write one text as itself. The ledger counts it as one of that provider's chats. */
export async function askProvider(
  { writeText }: { writeText: WriteText },
  { system, ...question }: ProviderQuestion,
): Promise<WrittenText> {
  const { model } = question;
  const provider = resolveModelProvider(model);
  if (provider === 'local') throw new Error(`${model} is a local model`);
  return writeText({
    ...question,
    system: [describeProviderIdentity(provider, model), system].filter(Boolean).join('\n\n'),
    mayFallBack: true,
    route: CHAT_PATHS[provider],
  });
}

/** The same for a long text with much thought. */
export async function askForLongText(
  services: { writeText: WriteText },
  { thinks, ...question }: ProviderQuestion & { thinks: boolean },
): Promise<WrittenText> {
  try {
    return await askProvider(services, {
      ...question,
      maxTokens: Math.min(question.maxTokens, findOutputLimit(question.model)),
      effort: 'high',
      thinking: thinks ? 'hidden' : undefined,
    });
  } catch (error) {
    const isTimeout = error instanceof NoTextError && error.reason === 'timed-out';
    throw isTimeout ? new NoTextError(error.reason, 'timed out') : error;
  }
}

/** Some can think until nothing of their output limit is left for the answer. */
export function mayThink(model: string): boolean {
  const { thinks, thinksTooLong } = findModelRules(model);
  return thinks !== undefined && !thinksTooLong;
}

function findOutputLimit(model: string): number {
  const isClaude = resolveModelProvider(model) === 'anthropic';
  return isClaude ? chooseOutputLimit({ model, thinking: 'hidden' }) : MAX_OUTPUT_TOKENS;
}
