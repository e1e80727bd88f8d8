import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import type { JsonRecord } from '../../../src/shared/records.js';
import type { ChatMessage } from '../chat/chat-messages.js';
import type { ToolDefinition } from '../chat/tool-converters.js';

/**
 * One streamed turn against any interface like OpenAI's, tools included. The caller writes the event that ends the turn;
 * a failing call rejects.
 */
export type StreamOpenAI = (turn: {
  apiKey: string;
  baseURL?: string;
  model: string;
  systemPrompt: string;
  /** Handed on unchanged. */
  messages: ChatMessage[];
  tools: ToolDefinition[];
  executeTool: (name: string, args: JsonRecord) => Promise<unknown>;
  /** Gets `delta`, `tool-start` and `tool-result`. */
  writeEvent: (event: JsonRecord) => void;
  isAbortedRef: { readonly current: boolean };
  debugLog: DebugLog;
}) => Promise<unknown>;
