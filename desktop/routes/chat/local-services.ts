import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import type { JsonRecord } from '../../../src/shared/records.js';
import type { ChatMessage } from '../../utils/chat/chat-messages.js';
import type { ToolDefinition } from '../../utils/chat/tool-converters.js';
import type { UsageLog } from '../../utils/usage-log/usage-log.js';

// What chats ask of the models, the text recognition and the vision server that run on this machine.

export type ExecuteRequestTool = (name: string, args: JsonRecord) => Promise<unknown>;

export type WriteEvent = (event: JsonRecord) => void;

/** Holds one loaded model at a time. */
type LocalChatEngine = {
  getStatus(): Promise<{ loaded?: unknown; modelName?: unknown }>;
  listModels(): Promise<{ filename: string; name?: string }[]>;
  loadModel(filename: string): Promise<unknown>;
  /** A whole turn, tools included. Reports its own failures as events. */
  chatStream(
    messages: ChatMessage[],
    tools: ToolDefinition[],
    executeTool: ExecuteRequestTool,
    writeEvent: WriteEvent,
    signal: AbortSignal,
  ): Promise<unknown>;
};

/** Puts the text that it reads in a picture in the picture's place. */
type ChatOcr = {
  ocrMessages(
    messages: ChatMessage[],
  ): Promise<{ messages: ChatMessage[]; used: boolean; blocks: number; meanConfidence: number }>;
};

/** Serves a model that sees pictures, through an interface like OpenAI's. */
export type ChatVisionServer = {
  isVisionModel(filename: string): boolean;
  isInstalled(): boolean;
  ensureStarted(options: { filename: string }): Promise<{ baseURL: string }>;
};

/** One streamed turn against any interface like OpenAI's. A failing call rejects. */
type StreamOpenAI = (turn: {
  apiKey: string;
  baseURL: string;
  model: string;
  systemPrompt: string;
  messages: ChatMessage[];
  tools: ToolDefinition[];
  executeTool: ExecuteRequestTool;
  writeEvent: WriteEvent;
  isAbortedRef: { readonly current: boolean };
  debugLog: (...ignored: unknown[]) => void;
}) => Promise<unknown>;

/** One text, or null when the model wrote none. Loads the model first where needed, and never rejects. */
export type GenerateWithLocalModel = (request: {
  localInference: unknown;
  filename: string;
  systemPrompt: string;
  userMessage: string;
  maxTokens: number;
  /** The text is JSON of this form. */
  schema?: JsonRecord;
  usageLog: Pick<UsageLog, 'recordUsage'>;
  feature: string;
  debugLog: DebugLog;
  tag: string;
}) => Promise<string | null>;

export type ChatLocalServices = {
  localInference?: LocalChatEngine;
  ocr?: ChatOcr | null;
  visionSidecar?: ChatVisionServer | null;
  /** Without it, pictures go to the text recognition. */
  streamOpenAI?: StreamOpenAI;
};
