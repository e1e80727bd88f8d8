import { PROVIDERS } from '#shared/models/catalog.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isAsLongAs } from '#shared/texts/is-as-long-as.js';
import { isLocalModelId } from '../../utils/models/model-id/model-id.js';
import { resolveFor } from '../../utils/models/model-policy/resolve-model.js';
import type { MemoryServices } from '../pipeline-context.js';

const MAX_HYPOTHESES = 3;
const MIN_LENGTH = 12;
/** Vector search reads little more of a query. */
const MAX_LENGTH = 480;
const MAX_MESSAGE_LENGTH = 500;
const MAX_TOKENS = 260;

/** Small models, in the order in which they are asked. */
const CLOUD_MODELS = [PROVIDERS.openai.presets.budget, PROVIDERS.anthropic.presets.budget];

type WriterServices = Pick<MemoryServices, 'debugLog' | 'localInference' | 'settingsManager' | 'writeText'>;

/**
 * Has a small model guess how the memory reads that the user asks for: a guess lies closer to it than the question.
 * Answers an empty list when no model can.
 */
export function createHypothesisWriter(services: WriterServices) {
  const { debugLog, localInference, settingsManager, writeText } = services;
  const cloudModels = CLOUD_MODELS.map(
    (model) => (prompt: string, signal?: AbortSignal) => askCloudModel(model, prompt, signal),
  );

  /** What is meant for a model on this machine is shown to no provider. */
  return async function generateHydeHypotheses(
    userMessage: string,
    isLocal: boolean,
    signal?: AbortSignal,
  ): Promise<string[]> {
    const prompt = writePrompt(userMessage);
    for (const ask of [askLocalModel, ...(isLocal ? [] : cloudModels)]) {
      if (signal?.aborted) break;
      try {
        const text = (await ask(prompt, signal))?.trim();
        if (text) return readHypotheses(text);
      } catch {
        debugLog('[Memory] a model wrote no hypotheses');
      }
    }
    return [];
  };

  async function askLocalModel(prompt: string, signal?: AbortSignal): Promise<string | null | undefined> {
    return localInference?.simpleGenerate(prompt, MAX_TOKENS, undefined, { signal });
  }

  async function askCloudModel(model: string, prompt: string, signal?: AbortSignal): Promise<string> {
    // Who has background work done on this machine wants no provider to read this either.
    if (isLocalModelId(resolveFor('memoGeneration', settingsManager.getSettings()))) return '';
    const call = { prompt, maxTokens: MAX_TOKENS, feature: 'hyde-recall', route: 'hyde-recall', signal };
    return (await writeText({ model, ...call })).text;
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
    .filter((line) => isAsLongAs(MIN_LENGTH, line))
    .slice(0, MAX_HYPOTHESES)
    .map((line) => cutText(line, MAX_LENGTH));
}
