import type { GbnfJsonSchema } from 'node-llama-cpp';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { LocalText } from '../local-inference-types.js';

/** What the engine needs of llama.cpp. Tests bring a model of their own where no small one would do what they need. */
export type LocalRuntime = {
  /** The name of the GPU back end; false when models run on the processor alone. */
  gpu: string | false;
  listGpuDevices(): Promise<string[]>;
  readGpuMemory(): Promise<{ total: number; used: number; free: number }>;
  /** Of the memory that contexts take: the graphics card's, or without one the computer's. */
  readFreeBytes(): Promise<number>;
  /** May take minutes. Once the signal fires, it rejects with its reason. */
  loadModel(path: string, signal: AbortSignal): Promise<RuntimeModel>;
  /** Rejects a schema that has no grammar. */
  createGrammar(schema: JsonRecord): Promise<GbnfJsonSchema>;
};

export type RuntimeOptions = {
  onLog: (level: string, message: string) => void;
  /** Tests take one: several wait for each other, on a busy machine for minutes. */
  maxThreads?: number;
};

export type RuntimeModel = {
  sizeBytes: number;
  gpuLayers: number;
  /** In tokens. */
  trainContextSize: number;
  /** The section of the file's header that tells what the weights are. */
  general: JsonRecord;
  countTokens(text: string): Promise<number>;
  /** Takes memory until it is closed. */
  openSession(options: SessionOptions): Promise<RuntimeSession>;
  dispose(): Promise<void>;
};

export type SessionOptions = {
  contextSize: number;
  system?: string;
  history?: { role: 'user' | 'assistant'; text: string }[];
};

export type RuntimeSession = {
  /** Answers what there is when the signal ends it, and rejects when that had happened before. */
  prompt(text: string, options: PromptOptions): Promise<LocalText>;
  close(): Promise<void>;
};

export type PromptOptions = {
  maxTokens: number;
  /** Of these, for thoughts that nobody sees. */
  thoughtTokens: number;
  temperature: number;
  signal?: AbortSignal;
  onText?: (text: string) => void;
  /** The model writes JSON of this form, or calls these functions as it likes. */
  grammar?: GbnfJsonSchema;
  functions?: RuntimeFunctions;
};

export type RuntimeFunctions = Record<
  string,
  { description: string; params: GbnfJsonSchema; handler: (args: unknown) => Promise<string> }
>;
