import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { LocalModelInfo, LocalModelStatus, UnfinishedDownload } from '#shared/models/local-models.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ChatMessage } from '../chat/chat-messages.js';
import type { ToolDefinition } from '../chat/tool-converters.js';

/**
 * Runs downloaded models in a process of their own, one at a time: loading a model unloads the one before. Who has chosen a
 * model therefore names it again with each request: the engine loads it anew where others have taken its place. Every
 * operation may be called before `init`. Take a `Pick` of what you use.
 */
export type LocalInference = {
  /** Starts the model runtime; once it is up, answers the status and does nothing else. */
  init(): Promise<{ gpu: string | false; devices: string[] } | LocalInferenceStatus>;
  /** Takes a file name of `listModels`. Where the loading fails, the model before it stays, or is loaded again. */
  loadModel(filename: string, options?: Urgency): Promise<LoadedModel>;
  unloadModel(options?: Urgency): Promise<void>;
  /** Rejects when the graphics memory cannot be read. */
  getStatus(): Promise<LocalInferenceStatus>;

  listModels(): Promise<DownloadedModel[]>;
  /** Takes an address that the download policy has approved, and answers the name of the new file. */
  downloadModel(modelUri: string, onProgress?: OnProgress, signal?: AbortSignal): Promise<string>;
  /** The projector by which the model sees pictures. */
  downloadMmproj(
    url: string,
    pairedToFilename: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
  ): Promise<string>;
  cancelDownload(): Promise<void>;
  /** Of downloads that broke off. Those that are running are not among them. */
  listUnfinished(): Promise<UnfinishedDownload[]>;
  removeUnfinished(filename: string): Promise<void>;
  deleteModel(filename: string): Promise<void>;

  /**
   * A whole turn, tools included. Its last event is `done`, which has a result where the answer broke off, or `error`: a
   * failure does not reject.
   */
  chatStream(
    messages: ChatMessage[],
    tools: ToolDefinition[],
    executeTool: (name: string, args: JsonRecord) => Promise<unknown>,
    onEvent: (event: LocalChatEvent) => void,
    signal: AbortSignal,
    /** Without one, any model may answer. */
    filename?: string | null,
  ): Promise<unknown>;
  /**
   * Null when no model is loaded or the generation fails. Calls run one after the other. Without a file name, any model may
   * write.
   */
  simpleGenerate(
    prompt: string,
    maxTokens?: number,
    filename?: string,
    reader?: LocalReader,
  ): Promise<string | null>;
  /** The same for callers who need to know whether the text is whole. */
  generateText(
    prompt: string,
    maxTokens?: number,
    filename?: string,
    reader?: LocalReader,
  ): Promise<LocalText | null>;
  /** The same for JSON of a form. */
  generateJson(prompt: string, options?: JsonOptions): Promise<GeneratedJson>;
};

/** Who waits for a text. */
export type LocalReader = {
  /** Nobody does any more: the model stops, and the text is null. */
  signal?: AbortSignal;
  /** Gets each piece while the model writes it. */
  onText?: (text: string) => void;
};

export type JsonOptions = Pick<LocalReader, 'signal'> & {
  schema?: JsonRecord;
  systemPrompt?: string;
  maxTokens?: number;
  filename?: string;
};

/** Answers that the model is writing are waited for; an urgent call, which is the user's own, ends them. */
type Urgency = { isUrgent?: boolean };

export type LocalInferenceStatus = Omit<LocalModelStatus, 'loadLocalModelOnStartup'> & {
  initialized: boolean;
};

export type DownloadedModel = LocalModelInfo & {
  /** The parts of a model in several files; `filename` is the first of them. */
  splitFiles?: string[];
};

export type LocalChatEvent = Extract<
  ChatStreamEvent,
  { type: 'assistantText' | 'tool-start' | 'tool-progress' | 'tool-result' | 'done' | 'error' }
>;

export type LoadedModel = {
  filename: string;
  gpuLayers: number;
  sizeMB: number;
  trainContextSize: number | null;
};

export type OnProgress = (progress: { downloadedSize: number; totalSize: number; percent: number }) => void;

export type LocalText = {
  text: string;
  /** It broke off at the limit of what the model may write. */
  isTruncated: boolean;
};

export type GeneratedJson = {
  text: string | null;
  isTruncated: boolean;
  /** False when the schema could not be enforced; the text may then have another form. */
  grammarUsed: boolean;
  grammarError: string | null;
  error: 'no-model-loaded' | 'generation-failed' | null;
};
