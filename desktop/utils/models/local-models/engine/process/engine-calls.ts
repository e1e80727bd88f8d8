import type { GbnfJsonSchema } from 'node-llama-cpp';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { LocalText } from '../../local-inference-types.js';
import type { LocalRuntime, PromptOptions, RuntimeModel, SessionOptions } from '../runtime-types.js';

// What the application and the process of the local models call of each other. Models and sessions have numbers there.

export type EngineFunctions = {
  /** Answers the GPU back end. */
  start(maxThreads: number | undefined): Promise<LocalRuntime['gpu']>;
  listGpuDevices: LocalRuntime['listGpuDevices'];
  readGpuMemory: LocalRuntime['readGpuMemory'];
  readFreeBytes: LocalRuntime['readFreeBytes'];
  createGrammar(schema: JsonRecord): Promise<GbnfJsonSchema>;

  loadModel(path: string): Promise<ModelFacts & { modelId: number }>;
  countTokens(modelId: number, text: string): Promise<number>;
  disposeModel(modelId: number): Promise<void>;

  openSession(modelId: number, options: SessionOptions): Promise<number>;
  /** One at a time in each session. */
  prompt(sessionId: number, text: string, options: SentPrompt): Promise<LocalText>;
  stopPrompt(sessionId: number): void;
  closeSession(sessionId: number): Promise<void>;
};

export type ApplicationFunctions = {
  noteLog(level: string, message: string): void;
  noteLoadProgress(): void;
  takeText(sessionId: number, text: string): void;
  callFunction(sessionId: number, name: string, args: unknown): Promise<string>;
};

export type ModelFacts = Pick<RuntimeModel, 'sizeBytes' | 'gpuLayers' | 'trainContextSize' | 'general'>;

type SentPrompt = Pick<PromptOptions, 'maxTokens' | 'thoughtTokens' | 'temperature' | 'grammar'> & {
  functions?: Record<string, { description: string; params: GbnfJsonSchema }>;
};
