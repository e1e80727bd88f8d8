import { Router } from 'express';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import {
  type ChatMessage,
  readChatMessages,
  readTextField,
  withoutSystemMessages,
} from '../../utils/models/chat/chat-messages.js';
import type { ToolDefinition } from '../../utils/models/chat/tool-converters.js';
import { takeToolImages } from '../../utils/models/chat/tool-image.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ChatToolkit } from './chat-toolkit.js';
import { playRounds } from './multi-turn/play-rounds.js';
import * as texts from './multi-turn/prompt-texts.js';
import { askCloudModel } from './multi-turn/providers/cloud-round.js';
import { createTurnRecord, type TurnRecord } from './multi-turn/turn-record.js';

type Continuation = {
  model: string;
  /** Without system messages. Grows with each tool's result. */
  messages: ChatMessage[];
  tools: ToolDefinition[];
  projectId?: string;
};

/** Lets Claude go on where the multi-turn chat stopped at its limit. The caller sends the conversation once more. */
export function createContinueRoute(chat: ChatToolkit) {
  return Router().post('/chat/continue', async (req, res) => {
    const { messages, currentProjectId }: JsonRecord = req.body ?? {};
    if (!Array.isArray(messages)) throw new Error('messages array required');
    const model = chat.getOrchestratorModel();
    if (!model.startsWith('claude-') || !chat.providers.hasKey('anthropic')) {
      throw new Refusal(400, 'Only Anthropic API supported for continue');
    }
    const record = createTurnRecord();
    record.add({ type: 'assistantText', content: 'Continuing conversation...' });
    const conversation = readChatMessages(messages);
    const projectId = readTextField(currentProjectId);
    const { tools } = await chat.offerTools({ provider: 'anthropic', messages: conversation, projectId });
    const continuation = { model, messages: withoutSystemMessages(conversation), tools, projectId };
    await continueTurn(chat, continuation, record);
    res.json(record.toReply());
  });
}

async function continueTurn(
  chat: ChatToolkit,
  { model, messages, tools, projectId }: Continuation,
  record: TurnRecord,
): Promise<void> {
  // The user has let the model go on, and written nothing new.
  const executeTool = chat.createToolExecutor({ currentProjectId: projectId, author: 'unknown-ai' });
  const account = { route: '/api/chat/continue', feature: 'lumora-chat-continue', projectId };
  const system = await writePrompt(chat, tools);

  await playRounds(chat, {
    record,
    model,
    tools,
    conversation: messages,
    async playRound(mayCallTools) {
      chat.captureInspection({
        provider: 'lumora',
        model,
        route: '/chat/continue',
        tools,
        messages: [{ role: 'system', content: system }, ...messages],
      });
      return askCloudModel(chat, 'anthropic', { model, system, messages, tools, mayCallTools, account });
    },
    // Only words go on here.
    executeTool: async (name, args) => takeToolImages(await executeTool(name, args)).result,
    // The user has asked for more of the same.
    mayRepeat: () => true,
    limitNotice: { limitReached: 'again', reason: 'max_turns_reached_again' },
  });
}

async function writePrompt(chat: ChatToolkit, tools: ToolDefinition[]): Promise<string> {
  return [
    (await chat.assembleLumoraIdentity(tools)) ?? texts.FALLBACK_IDENTITY,
    texts.CONTINUED_DOCUMENT_WORK,
    texts.ANSWER_SEGMENTS,
    texts.NATURAL_THINKING,
    texts.CLOSING,
  ].join('\n\n');
}
