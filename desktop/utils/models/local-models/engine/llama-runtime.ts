import type { ChatHistoryItem, GbnfJsonSchema, Llama, LlamaModel, LlamaOptions } from 'node-llama-cpp';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { errorMessage, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { readFreeMemory } from './free-memory.js';
import { mayHaveGraphicsCard } from './graphics-card.js';
import type { RuntimeModel, RuntimeOptions, RuntimeSession, SessionOptions } from './runtime-types.js';
import { toGrammarSchema } from './tool-schema.js';

/** Tokenising blocks the thread, some 3 ms for a piece of this length. */
const COUNTED_PIECE_LENGTH = 8192;

/** Never compiles anything: without a ready binary for this machine it rejects. */
export async function startLlamaRuntime({
  onLog,
  onLoadProgress,
  maxThreads,
}: RuntimeOptions & { onLoadProgress: () => void }) {
  const { getLlama, LlamaLogLevel } = await import('node-llama-cpp');
  const options: LlamaOptions = {
    build: 'never',
    progressLogs: false,
    logLevel: LlamaLogLevel.info,
    logger: onLog,
    maxThreads,
  };
  const withoutCard: LlamaOptions = { ...options, gpu: false };
  let llama = await getLlama(mayHaveGraphicsCard() ? options : withoutCard);
  // Drivers may be installed where there is no graphics card. Its memory would then count as full.
  if (llama.gpu && (await llama.getGpuDeviceNames()).length === 0) {
    await llama.dispose();
    llama = await getLlama(withoutCard);
  }
  // The application itself needs a core too. With a graphics card, the processor has little to do.
  if (!llama.gpu) llama.maxThreads = maxThreads ?? Math.max(1, llama.cpuMathCores - 1);
  return {
    gpu: llama.gpu,
    listGpuDevices: () => llama.getGpuDeviceNames(),
    readGpuMemory: () => llama.getVramState(),
    readFreeBytes: async () => (llama.gpu ? (await llama.getVramState()).free : readFreeMemory()),
    loadModel: (path: string) => loadModel(llama, path, onLoadProgress),
    async createGrammar(schema: JsonRecord) {
      const grammar = toGrammarSchema(schema);
      await llama.createGrammarForJsonSchema<GbnfJsonSchema>(grammar);
      return grammar;
    },
  };
}

async function loadModel(llama: Llama, modelPath: string, onLoadProgress: () => void): Promise<RuntimeModel> {
  const model = await llama.loadModel({ modelPath, onLoadProgress });
  return {
    sizeBytes: model.size,
    gpuLayers: model.gpuLayers,
    trainContextSize: model.trainContextSize,
    general: recordOf(model.fileInfo.metadata.general),
    countTokens: (text) => countTokens(model, text),
    openSession: (options) => openSession(llama, model, options),
    dispose: () => model.dispose(),
  };
}

async function countTokens(model: LlamaModel, text: string): Promise<number> {
  const slices = createWorkSlices();
  let count = 0;
  for (let start = 0; start < text.length; start += COUNTED_PIECE_LENGTH) {
    if (slices.isOver()) await slices.next();
    count += model.tokenize(text.slice(start, start + COUNTED_PIECE_LENGTH)).length;
  }
  return count;
}

async function openSession(
  llama: Llama,
  model: LlamaModel,
  { contextSize, system, history = [] }: SessionOptions,
): Promise<RuntimeSession> {
  const { LlamaChatSession } = await import('node-llama-cpp');
  // Its own check of the memory misjudges models with very large windows: the size was chosen with care already.
  const context = await model
    .createContext({ contextSize, ignoreMemorySafetyChecks: true })
    .catch((error) => {
      throw new Error(`Failed to create inference context: ${errorMessage(error)}`);
    });
  try {
    const session = new LlamaChatSession({ contextSequence: context.getSequence(), systemPrompt: system });
    const turns = history.map(
      ({ role, text }): ChatHistoryItem =>
        role === 'user' ? { type: 'user', text } : { type: 'model', response: [text] },
    );
    if (turns.length > 0) session.setChatHistory([...session.getChatHistory(), ...turns]);
    return {
      async prompt(text, { thoughtTokens, onText, grammar, functions, ...options }) {
        const { responseText, stopReason } = await session.promptWithMeta(text, {
          ...options,
          ...(grammar
            ? { grammar: await llama.createGrammarForJsonSchema<GbnfJsonSchema>(grammar) }
            : { functions }),
          budgets: { thoughtTokens },
          // Parts of a word that are no letter yet come as empty texts.
          onTextChunk: (piece) => piece && onText?.(piece),
          stopOnAbortSignal: true,
        });
        return { text: responseText, isTruncated: stopReason === 'maxTokens' };
      },
      async close() {
        session.dispose({ disposeSequence: true });
        await context.dispose();
      },
    };
  } catch (error) {
    await context.dispose();
    throw error;
  }
}
