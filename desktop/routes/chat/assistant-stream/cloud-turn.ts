import type { ChatMessage } from '../../../utils/models/chat/chat-messages.js';
import { createToolLoopGuard } from '../../../utils/models/chat/tool-loop-guard.js';
import { BUDGET_NOTE, SYNTHESIS_NOTE } from '../../../utils/models/chat/tool-loop-notices.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { AssistantTurn } from './assistant-turn.js';
import { type CloudAnswer, runCloudRound } from './cloud-round.js';
import { composeRoundPrompt } from './round-prompt.js';
import { runToolBatch } from './tool-batch.js';

const MAX_TOOL_TURNS = 100;

/** Lets the model call tools until it answers without one. Returns all that it said. */
export async function runCloudTurn(chat: ChatToolkit, turn: AssistantTurn): Promise<string> {
  const { model, tools, feature, projectId, write, signal } = turn;
  const guard = createToolLoopGuard();
  const conversation = [...turn.messages];
  const texts: string[] = [];
  let toolsAvailable = tools.length > 0;

  // A batch of tools under way is finished for a caller who has left: half of its writes would be worse than none.
  for (let round = 1; !signal.aborted; round++) {
    if (round === MAX_TOOL_TURNS && toolsAvailable) {
      toolsAvailable = false;
      appendUserNote(conversation, BUDGET_NOTE);
    }
    const prompt = await composeRoundPrompt(chat, turn, { conversation, toolsAvailable });
    let answer: CloudAnswer;
    try {
      const offered = toolsAvailable ? tools : [];
      answer = await runCloudRound(chat, { ...prompt, model, tools: offered, feature, projectId, write });
    } catch (error) {
      write({ type: 'error', error: chat.describeFailure(error) });
      break;
    }

    const { text, toolCalls, truncated } = answer;
    if (text) {
      texts.push(text);
      conversation.push({ role: 'assistant', content: text });
    }
    if (toolCalls.length === 0 || !toolsAvailable) {
      write({ type: 'done', result: { text, truncated } });
      break;
    }

    const plan = guard.beginRound(toolCalls);
    conversation.push(...(await runToolBatch(turn, guard, plan)));
    if (plan.synthesize) {
      toolsAvailable = false;
      appendUserNote(conversation, SYNTHESIS_NOTE);
    }
  }
  return texts.join('\n');
}

/** Joins the latest message when that is the user's, so that the roles keep alternating. */
function appendUserNote(conversation: ChatMessage[], note: string): void {
  const last = conversation.at(-1);
  if (last?.role !== 'user') conversation.push({ role: 'user', content: note });
  else conversation.splice(-1, 1, { ...last, content: addNote(last.content, note) });
}

function addNote(content: unknown, note: string): unknown {
  return Array.isArray(content) ? [...content, { type: 'text', text: note }] : `${content}\n\n${note}`;
}
