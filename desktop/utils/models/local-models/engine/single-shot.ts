/*
 * Generates single texts or JSON, each in a session of its own that is closed afterwards. Requests
 * pass through one queue to `run`, which takes a model from the slot, counts the prompt's tokens,
 * sizes a context for prompt and answer, and then prompts. JSON requests first try to turn their
 * schema into a grammar. A failed generation is logged and comes back as null, or as an `error`
 * code for JSON, instead of being thrown.
 */
import type { GbnfJsonSchema } from 'node-llama-cpp';
import type { DebugLog } from '#base/debug-log.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { errorMessage, isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { GeneratedJson, JsonOptions, LocalReader, LocalText } from '../local-inference-types.js';
import type { ModelSlot } from './model-slot.js';
import type { LocalRuntime } from './runtime-types.js';
import { withSession } from './sessions.js';
import { thoughtBudget } from './thought-budget.js';

const TEMPERATURE = 0.3;
const TEXT_TOKENS = 300;
const JSON_TOKENS = 3000;

type Shot = LocalReader & {
  prompt: string;
  system?: string;
  maxTokens: number;
  grammar?: GbnfJsonSchema;
  filename?: string;
};

type SingleShotOptions = { slot: ModelSlot; getRuntime: () => Promise<LocalRuntime>; debugLog: DebugLog };

/** Single texts, written one after the other: two at once would not find the memory that each of them was promised. */
export function createSingleShot({ slot, getRuntime, debugLog }: SingleShotOptions) {
  const queue = createWorkQueue();

  async function generateText(
    prompt: string,
    maxTokens = TEXT_TOKENS,
    filename?: string,
    reader?: LocalReader,
  ): Promise<LocalText | null> {
    // A named file is enough to go on, since `run` hands the name to the slot. With neither a name
    // nor a loaded model the answer is null at once, without a place in the queue.
    return filename || slot.hasModel() ? enqueue({ prompt, maxTokens, filename, ...reader }) : null;
  }

  async function simpleGenerate(...request: Parameters<typeof generateText>): Promise<string | null> {
    return (await generateText(...request))?.text ?? null;
  }

  async function generateJson(
    prompt: string,
    { schema, systemPrompt: system = '', maxTokens = JSON_TOKENS, filename, signal }: JsonOptions = {},
  ): Promise<GeneratedJson> {
    if (!filename && !slot.hasModel()) {
      const error = 'no-model-loaded';
      return { text: null, isTruncated: false, grammarUsed: false, grammarError: null, error };
    }
    // A schema that yields no grammar does not end the request: the text is generated without one,
    // and the caller sees `grammarUsed: false` with the reason in `grammarError`. It therefore has
    // to expect text that does not follow its schema.
    const { grammar, error: grammarError = null } = isRecord(schema) ? await buildGrammar(schema) : {};
    const generated = await enqueue({ prompt, system, maxTokens, grammar, filename, signal });
    return {
      ...(generated ?? { text: null, isTruncated: false }),
      grammarUsed: Boolean(grammar),
      grammarError,
      error: generated ? null : 'generation-failed',
    };
  }

  async function buildGrammar(schema: JsonRecord): Promise<{ grammar?: GbnfJsonSchema; error?: string }> {
    try {
      return { grammar: await (await getRuntime()).createGrammar(schema) };
    } catch (error) {
      debugLog('[local-inference] No grammar for this schema: the model writes freely');
      return { error: errorMessage(error) };
    }
  }

  /** Null as well when the model was unloaded while the text waited for its turn. */
  function enqueue(shot: Shot): Promise<LocalText | null> {
    return queue.run('generate', () => run(shot));
  }

  async function run(shot: Shot): Promise<LocalText | null> {
    const { prompt, system = '', maxTokens, grammar, filename, onText } = shot;
    try {
      // Who left while others were served wants no model loaded either.
      shot.signal?.throwIfAborted();
      return await slot.use(async ({ model }, user) => {
        // Either side can end the generation: the slot through the user's signal, or the caller
        // through its own, if it gave one.
        const signal = AbortSignal.any([user.signal, ...(shot.signal ? [shot.signal] : [])]);
        // The system text takes up context too, so it is counted together with the prompt;
        // otherwise the context would be sized too small.
        const promptTokens = await model.countTokens(system ? `${system}\n${prompt}` : prompt);
        const contextSize = await slot.sizeContext(model, { promptTokens, responseTokens: maxTokens });
        return withSession(model, { contextSize, ...(system && { system }) }, async (session) => {
          // A grammar leaves no room for thoughts; they would only use up the answer's tokens.
          const thoughtTokens = grammar ? 0 : thoughtBudget(maxTokens);
          const generated = await session.prompt(prompt, {
            maxTokens,
            thoughtTokens,
            temperature: TEMPERATURE,
            signal,
            onText,
            grammar,
          });
          // A prompt that is stopped midway still resolves with the text so far. Throwing here
          // makes the result null, so that half a text is not taken for a whole one.
          signal.throwIfAborted();
          return generated;
        });
      }, filename);
    } catch (error) {
      // Aborts end here as well as real errors, so a caller that gets null has to look at its own
      // signal to tell them apart.
      debugLog(`[local-inference] Single-shot generate error: ${errorMessage(error)}`);
      return null;
    }
  }

  return { simpleGenerate, generateText, generateJson };
}
