import type { LlamaGrammar } from 'node-llama-cpp';
import type { DebugLog } from '../../../../../src/backend/base/debug-log.js';
import { createWorkQueue } from '../../../../../src/backend/base/files/work-queue.js';
import { errorMessage, isRecord, type JsonRecord } from '../../../../../src/shared/unknown-values.js';
import type { GeneratedJson } from '../local-inference-types.js';
import type { ModelSlot } from './model-slot.js';
import type { LocalRuntime } from './runtime-types.js';
import { withSession } from './sessions.js';
import { thoughtBudget } from './thought-budget.js';

const TEMPERATURE = 0.3;
const TEXT_TOKENS = 300;
const JSON_TOKENS = 3000;

type Shot = { prompt: string; system?: string; maxTokens: number; grammar?: LlamaGrammar };

type SingleShotOptions = { slot: ModelSlot; getRuntime: () => Promise<LocalRuntime>; debugLog: DebugLog };

/** Single texts, written one after the other: two at once would not find the memory that each of them was promised. */
export function createSingleShot({ slot, getRuntime, debugLog }: SingleShotOptions) {
  const queue = createWorkQueue();

  async function simpleGenerate(prompt: string, maxTokens = TEXT_TOKENS): Promise<string | null> {
    return slot.getResident() && enqueue({ prompt, maxTokens });
  }

  async function generateJson(
    prompt: string,
    {
      schema,
      systemPrompt: system = '',
      maxTokens = JSON_TOKENS,
    }: { schema?: JsonRecord; systemPrompt?: string; maxTokens?: number } = {},
  ): Promise<GeneratedJson> {
    if (!slot.getResident()) {
      return { text: null, grammarUsed: false, grammarError: null, error: 'no-model-loaded' };
    }
    const { grammar, error: grammarError = null } = isRecord(schema) ? await buildGrammar(schema) : {};
    const text = await enqueue({ prompt, system, maxTokens, grammar });
    const error = text === null ? 'generation-failed' : null;
    return { text, grammarUsed: Boolean(grammar), grammarError, error };
  }

  async function buildGrammar(schema: JsonRecord): Promise<{ grammar?: LlamaGrammar; error?: string }> {
    try {
      return { grammar: await (await getRuntime()).createGrammar(schema) };
    } catch (error) {
      debugLog('[local-inference] No grammar for this schema: the model writes freely');
      return { error: errorMessage(error) };
    }
  }

  /** Null as well when the model was unloaded while the text waited for its turn. */
  function enqueue(shot: Shot): Promise<string | null> {
    return queue.run('generate', () => run(shot));
  }

  async function run({ prompt, system = '', maxTokens, grammar }: Shot): Promise<string | null> {
    try {
      return await slot.use(async ({ model }, { signal }) => {
        const promptTokens = await model.countTokens(system ? `${system}\n${prompt}` : prompt);
        const contextSize = await slot.sizeContext(model, { promptTokens, responseTokens: maxTokens });
        return withSession(model, { contextSize, ...(system && { system }) }, async (session) => {
          // A grammar leaves no room for thoughts; they would only use up the answer's tokens.
          const thoughtTokens = grammar ? 0 : thoughtBudget(maxTokens);
          const text = await session.prompt(prompt, {
            maxTokens,
            thoughtTokens,
            temperature: TEMPERATURE,
            signal,
            grammar,
          });
          signal.throwIfAborted();
          return text;
        });
      });
    } catch (error) {
      debugLog(`[local-inference] Single-shot generate error: ${errorMessage(error)}`);
      return null;
    }
  }

  return { simpleGenerate, generateJson };
}
