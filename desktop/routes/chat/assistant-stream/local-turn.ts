import type { ChatStreamEvent } from '../../../../src/shared/chat-events.js';
import type { JsonRecord } from '../../../../src/shared/records.js';
import { filterV1ToolNames } from '../../../config/v1-execution-policy.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import type { ChatMessage } from '../../../utils/chat/chat-messages.js';
import type { ToolDefinition } from '../../../utils/chat/tool-converters.js';
import { localModelFilename } from '../../../utils/model-id/model-id.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { AssistantTurn } from './assistant-turn.js';
import { answerWithVision } from './local-vision.js';
import { composeRoundPrompt, type RoundPrompt } from './round-prompt.js';

/** More tools than these would fill a small model's context. */
const MAX_LOCAL_TOOLS = 20;

/** An empty choice in the settings stands for the one that they begin with. */
const DEFAULT_LOCAL_TOOLS = createDefaultSettings('').localModelTools;

export type LocalTurn = RoundPrompt & {
  filename: string;
  tools: ToolDefinition[];
  executeTool: AssistantTurn['executeTool'];
  /** Takes every event of the engine that answers. */
  writeEvent(event: JsonRecord): void;
  write: AssistantTurn['write'];
  signal: AbortSignal;
};

/** The engine works through the whole turn itself, tools included. Returns what the model said. */
export async function runLocalTurn(chat: ChatToolkit, turn: AssistantTurn): Promise<string> {
  const { tools, executeTool, write, signal } = turn;
  const prompt = await composeRoundPrompt(chat, turn, {
    conversation: turn.messages,
    toolsAvailable: tools.length > 0,
  });
  let text = '';
  const local: LocalTurn = {
    ...prompt,
    filename: localModelFilename(turn.model) ?? '',
    tools: chooseTools(chat, tools),
    executeTool,
    write,
    signal,
    // The canvas makes a node of every text that it gets, so the pieces are gathered and sent as one.
    writeEvent(event) {
      if (event.type === 'assistantText' || event.type === 'delta') text += event.text ?? '';
      else if (event.type !== 'thinking-delta' && event.type !== 'done') write(event as ChatStreamEvent);
    },
  };
  try {
    if (!(await answerWithVision(chat, local))) {
      // Half an answer of the vision server is no beginning for another model's.
      text = '';
      await answerWithText(chat, local);
    }
  } catch (error) {
    write({ type: 'error', error: chat.describeFailure(error) });
  }
  if (text) write({ type: 'assistantText', text });
  return text;
}

function chooseTools({ settingsManager }: ChatToolkit, tools: ToolDefinition[]): ToolDefinition[] {
  const chosen = filterV1ToolNames(settingsManager.getSettings().localModelTools).slice(0, MAX_LOCAL_TOOLS);
  const allowed = new Set(chosen.length > 0 ? chosen : DEFAULT_LOCAL_TOOLS);
  return tools.filter(({ name }) => allowed.has(name));
}

async function answerWithText(chat: ChatToolkit, turn: LocalTurn): Promise<void> {
  const { localInference } = chat;
  if (!localInference) throw new Error('Local inference engine is not available in this build.');
  await loadModel(chat, turn.filename);
  const messages = await readImages(chat, turn);
  await localInference.chatStream(messages, turn.tools, turn.executeTool, turn.writeEvent, turn.signal);
}

/** Where no file fits, the model that is loaded answers; where none is, the engine says so itself. */
async function loadModel({ localInference, debugLog }: ChatToolkit, filename: string): Promise<void> {
  try {
    const { loaded, modelName } = (await localInference?.getStatus()) ?? {};
    if (loaded && modelName === filename) return;
    const wanted = filename.toLowerCase();
    const files = (await localInference?.listModels())?.map((model) => model.filename) ?? [];
    const file =
      files.find((name) => name.toLowerCase() === wanted) ??
      files.find((name) => name.toLowerCase().includes(wanted));
    if (file) await localInference?.loadModel(file);
  } catch {
    debugLog('[lumora-chat] local model not loaded');
  }
}

/** The engine's models cannot see. */
async function readImages({ ocr, debugLog }: ChatToolkit, turn: LocalTurn): Promise<ChatMessage[]> {
  const messages = [{ role: 'system', content: turn.system }, ...turn.messages];
  try {
    const read = await ocr?.ocrMessages(messages);
    if (!read) return messages;
    const { used, blocks, meanConfidence: confidence } = read;
    if (blocks > 0) turn.write({ type: 'ocr-status', used, blocks, confidence });
    return read.messages;
  } catch {
    debugLog('[lumora-chat] images not read');
    return messages;
  }
}
