import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { SILENT_ANSWER } from '#shared/chat/silent-answer.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { joinAside } from '../../../utils/models/chat/chat-messages.js';
import { localModelFilename } from '../../../utils/models/model-id/model-id.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { findVisionServer, readImagesAsText, streamVisionAnswer, type VisionTurn } from '../local-images.js';
import { chooseLocalTools, guardTools, loadLocalModel, toDoneEvent } from '../local-model.js';
import { refuseTools } from '../providers/request-tools.js';
import type { AssistantTurn } from './assistant-turn.js';
import { composePrompt } from './round-prompt.js';

type LocalTurn = VisionTurn & {
  /** True once a tool may have run. */
  hasActed: boolean;
};

/** The engine works through the whole turn itself, tools included. Returns what the model said. */
export async function runLocalTurn(chat: ChatToolkit, turn: AssistantTurn): Promise<string> {
  const { write, wantsPieces, signal } = turn;
  const tools = chooseLocalTools(chat, turn.tools);
  const prompt = await composePrompt(chat, { ...turn, tools });
  let text = '';
  let isTruncated = false;
  function addPiece(piece: string): void {
    text += piece;
    if (!wantsPieces || !piece) return;
    // Another model would say other things, and these have been read.
    local.hasActed = true;
    write({ type: 'text-piece', text: piece });
  }
  const local: LocalTurn = {
    ...prompt,
    messages: prompt.messages.map(joinAside),
    filename: localModelFilename(turn.model) ?? '',
    tools,
    executeTool: refuseTools(turn.executeTool, (name) => !tools.some((tool) => tool.name === name)),
    write,
    signal,
    hasActed: false,
    // Callers make something whole of every text that they get, so the pieces are gathered and sent as one.
    writeEvent(event) {
      if (event.type === 'assistantText' || event.type === 'delta') addPiece(textOf(event.text));
      else if (event.type === 'done') isTruncated = recordOf(event.result).truncated === true;
      else if (event.type !== 'thinking-delta') {
        local.hasActed = true;
        write(event as ChatStreamEvent);
      }
    },
  };
  try {
    if (!(await answerWithVision(chat, local))) {
      // Half an answer of the vision server is no beginning for another model's.
      text = '';
      await answerWithText(chat, local);
    }
    if (!text.trim() && !local.hasActed && !isTruncated) throw new Error(SILENT_ANSWER);
  } catch (error) {
    if (!signal.aborted) write({ type: 'error', error: chat.describeFailure(error) });
  }
  if (text) write({ type: 'assistantText', text });
  // Whole answers of local models end without it. Half of one must not pass for the whole, also where its caller only left.
  if (signal.aborted) write({ type: 'done', result: { text, stopped: true } });
  else if (isTruncated) write(toDoneEvent({ text, isTruncated }));
  return text;
}

/** Answers a turn with pictures through a model that sees them. False when another way must be found. */
async function answerWithVision(chat: ChatToolkit, turn: LocalTurn): Promise<boolean> {
  const server = findVisionServer(chat, turn);
  if (!server) return false;
  try {
    const started = await server.ensureStarted({ filename: turn.filename });
    if ('disabled' in started) return false;
    turn.writeEvent(toDoneEvent(await streamVisionAnswer(chat, turn, started)));
    return true;
  } catch (error) {
    // Another model would run the same tools a second time.
    if (turn.hasActed) throw error;
    turn.write({ type: 'vision-status', engine: 'fallback', error: chat.describeFailure(error) });
    // Nobody is left to answer in another way.
    return turn.signal.aborted;
  }
}

async function answerWithText(chat: ChatToolkit, turn: VisionTurn): Promise<void> {
  const { localInference } = chat;
  if (!localInference) throw new Error('Local inference engine is not available in this build.');
  // Where no file fits, the model that is loaded answers; where none is, the engine says so itself.
  const filename = await loadLocalModel(chat, turn.filename);
  const prompt = [{ role: 'system', content: turn.system }, ...turn.messages];
  const messages = await readImagesAsText(chat, prompt, turn.write);
  const executeTool = guardTools(turn.executeTool);
  await localInference.chatStream(messages, turn.tools, executeTool, turn.writeEvent, turn.signal, filename);
}
