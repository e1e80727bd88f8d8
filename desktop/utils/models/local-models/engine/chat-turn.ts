/*
 * Plays one turn of a chat on a loaded local model, from the messages to the final text. They are
 * split into system text and conversation, counted in tokens, and given a context size based on
 * that count; only when the prompt fits is a session opened. In it the last user message is asked,
 * with tools whose results share a budget. The order matters: the budget needs the context size,
 * and the size needs the count. An overflow ends in the same explanation whether it shows before
 * the answer or during it.
 */
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { type ChatMessage, concatText } from '../../chat/chat-messages.js';
import type { ToolDefinition } from '../../chat/tool-converters.js';
import { isOverflow } from '../local-failure.js';
import type { LocalChatEvent, LocalText } from '../local-inference-types.js';
import { buildLocalModelIdentityNote } from './identity-note.js';
import type { ModelSlot, ResidentModel } from './model-slot.js';
import type { ModelUser } from './model-users.js';
import type { RuntimeModel } from './runtime-types.js';
import { withSession } from './sessions.js';
import { thoughtBudget } from './thought-budget.js';
import { sizeToolResults } from './tool-results.js';
import { createTurnTools } from './turn-tools.js';

const DEFAULT_SYSTEM_TEXT = 'You are a helpful AI assistant.';
const ANSWER_TOKENS = 4096;
const FOLLOW_UP_TOKENS = 2048;
/** Without this much room, there is no point in asking. */
const MIN_ANSWER_ROOM = 512;
const TEMPERATURE = 0.7;

const ASK_FOR_WORDS = 'Based on the tool results above, please provide a helpful response to the user.';

export type ChatTurn = {
  messages: ChatMessage[];
  tools: ToolDefinition[];
  executeTool: (name: string, args: JsonRecord) => Promise<unknown>;
  onEvent: (event: LocalChatEvent) => void;
  signal: AbortSignal;
};

/** Answers the last message, and gives the answer's end. Rejects with what the user should read, or when the caller has left. */
export async function playChatTurn(
  turn: ChatTurn,
  {
    resident,
    user,
    sizeContext,
  }: { resident: ResidentModel; user: ModelUser } & Pick<ModelSlot, 'sizeContext'>,
): Promise<LocalText> {
  const { model, identity } = resident;
  const { onEvent, tools, executeTool } = turn;
  const { system, conversation } = readMessages(turn.messages);
  const systemText = system + buildLocalModelIdentityNote(identity);
  // Tools take up room like any text, so they are counted with the messages. The marks between
  // messages are missing from this count; the choice of the size adds room for them.
  const promptTokens = await model.countTokens(
    [systemText, ...tools.map(describeTool), ...conversation.map(({ text }) => text)].join('\n'),
  );
  const contextSize = await sizeContext(model, {
    promptTokens,
    responseTokens: ANSWER_TOKENS,
    isGenerous: true,
  });
  // Replaces what was measured at load, so the resident model tells the size that its latest turn
  // got.
  Object.assign(resident, { contextSize, contextSizeMeasuredAt: 'turn' });
  const tooLong = () => new Error(explainOverflow(model, promptTokens, contextSize));
  // In a window of 4096 tokens a prompt of 3584 still passes, and one of 3585 is refused before a
  // session is opened.
  if (promptTokens + MIN_ANSWER_ROOM > contextSize) throw tooLong();
  const question = conversation.at(-1);
  if (question?.role !== 'user') throw new Error('No user message found.');

  // Either side can end the turn: the slot by taking the model away, or the caller by leaving.
  const signal = AbortSignal.any([user.signal, turn.signal]);
  const options = {
    temperature: TEMPERATURE,
    signal,
    onText: (text: string) => onEvent({ type: 'assistantText', text }),
  };
  // The last message is left out of the history because `prompt` asks it below; it would otherwise
  // stand there twice.
  const opening = { contextSize, system: systemText, history: conversation.slice(0, -1) };
  return withSession(model, opening, async (session) => {
    const offered = createTurnTools({
      tools,
      executeTool,
      onEvent,
      charBudget: sizeToolResults(contextSize, promptTokens),
      runTool: user.runTool,
    });
    const answer = await session.prompt(question.text, {
      ...options,
      ...allow(ANSWER_TOKENS),
      ...(Object.keys(offered.functions).length > 0 && { functions: offered.functions }),
    });
    // Small models take the result of a tool for the end of the conversation.
    return offered.wereCalled() && !answer.text.trim() && !signal.aborted
      ? session.prompt(ASK_FOR_WORDS, { ...options, ...allow(FOLLOW_UP_TOKENS) })
      : answer;
  }).catch((error) => {
    throw isOverflow(error) ? tooLong() : error;
  });
}

/** As long as what the model is told of it. */
function describeTool({ name, description, parameters }: ToolDefinition): string {
  return JSON.stringify({ name, description, parameters });
}

function explainOverflow(
  { trainContextSize, gpuLayers }: RuntimeModel,
  promptTokens: number,
  contextSize: number,
): string {
  const sizes = `(~${promptTokens} tokens of prompt vs a ~${contextSize}-token window)`;
  // The first match decides the advice. Once the context is as large as the trained window, more
  // memory would not help. Otherwise a model without layers on the graphics card gets advice about
  // main memory instead of VRAM.
  if (contextSize >= trainContextSize)
    return `This chat and what belongs to it are too long for this model ${sizes}. Start a new chat, or choose a model with a larger window.`;
  if (gpuLayers === 0)
    return `This chat and what belongs to it are too long for the memory that is free ${sizes}. Close other programs, start a new chat, or choose a smaller model.`;
  return `The injected context is too large for this model on the available VRAM ${sizes}. Free up VRAM, choose a smaller model, or reduce the memory budget.`;
}

function allow(maxTokens: number) {
  return { maxTokens, thoughtTokens: thoughtBudget(maxTokens) };
}

function readMessages(messages: ChatMessage[]) {
  const system = messages.filter(({ role }) => role === 'system').map(({ content }) => concatText(content));
  const conversation = messages.flatMap(({ role, content }) =>
    role === 'user' || role === 'assistant' ? [{ role, text: concatText(content) } as const] : [],
  );
  // With `||`, an empty system text counts as missing too.
  return { system: system.join('\n\n') || DEFAULT_SYSTEM_TEXT, conversation };
}
