import { findAnswerer } from '#shared/models/serving-model.js';
import type { ChatMessage } from '../../../utils/models/chat/chat-messages.js';
import { buildToolResultMessage, toToolResult } from '../../../utils/models/chat/tool-image.js';
import { playToolLoop } from '../../../utils/models/tool-loop/tool-loop.js';
import { showingProgress } from '../../../utils/models/tool-loop/tool-progress.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { showRefusedCall } from '../show-refused-call.js';
import type { AssistantTurn } from './assistant-turn.js';
import { type CloudAnswer, runCloudRound } from './cloud-round.js';
import { composePrompt } from './round-prompt.js';

const MAX_TOOL_TURNS = 100;

/** Lets the model call tools until it answers without one. Returns all that it said. */
export async function runCloudTurn(chat: ChatToolkit, turn: AssistantTurn): Promise<string> {
  const { model, tools, feature, projectId, toolNotice, write, wantsPieces, stop, abandoned } = turn;
  // In each round the same system text and tools, which the provider bills at a fraction then.
  const { system, messages: conversation } = await composePrompt(chat, turn);
  const texts: string[] = [];
  let hasActed = false;

  async function askModel(mayCallTools: boolean) {
    const soFar = { messages: conversation, mayCallTools, hasSpoken: texts.length > 0, hasActed };
    const round = { system, ...soFar, model, tools, feature, projectId, write, wantsPieces, stop };
    const note = (answer: Pick<CloudAnswer, 'text' | 'model'>) => {
      if (answer.text) texts.push(answer.text);
      turn.answeredBy = findAnswerer(model, answer.model);
    };
    const answer = await runCloudRound(chat, round, note);
    note(answer);
    const { text, toolCalls, truncated } = answer;
    const calls = mayCallTools && tools.length > 0 ? toolCalls : [];
    if (calls.length === 0) {
      if (toolNotice) write({ type: 'assistantText', text: toolNotice, notice: true });
      write({ type: 'done', result: { text, truncated } });
    }
    return { answer: text, calls };
  }

  try {
    await playToolLoop({
      askModel,
      tellModel({ answer, results, remarks }) {
        if (answer) conversation.push({ role: 'assistant', content: answer });
        conversation.push(...results.map((result) => buildToolResultMessage(model, result)));
        if (remarks) appendUserNote(conversation, remarks);
      },
      async runCall(call, id) {
        // Who only leaves has the tools of an answer end together.
        stop.throwIfAborted();
        const { name, arguments: args } = call;
        hasActed = true;
        write({ type: 'tool-start', tool: { id, name, args } });
        const show = (text: string) => write({ type: 'tool-progress', tool: { id, name }, text });
        const result = await showingProgress(show, () => turn.executeTool(name, args));
        const outcome = toToolResult(call, result);
        const status = outcome.isError ? 'error' : 'success';
        write({ type: 'tool-result', tool: { id, name }, status, result: outcome.result });
        return outcome;
      },
      refuseCall: (refused) => void showRefusedCall(write, refused),
      nameCall: (round, index) => `${Date.now()}_${round}_${index}`,
      limits: { steps: MAX_TOOL_TURNS, endsWithAnswer: true },
      signal: abandoned,
    });
  } catch (error) {
    if (!stop.aborted) write({ type: 'error', error: chat.describeFailure(error) });
  }
  if (stop.aborted) write({ type: 'done', result: { text: texts.at(-1) ?? '', stopped: true } });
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
