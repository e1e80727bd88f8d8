import { joinSystemTexts, withoutSystemMessages } from '../../../utils/models/chat/chat-messages.js';
import { buildRecallGuidance } from '../../../utils/models/chat/recall-guidance.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ChatRequest } from './chat-request.js';
import * as texts from './prompt-texts.js';
import type { ChatRound } from './providers/chat-round.js';

/** What the model is told. The rounds of a turn add to the messages. */
export async function composePrompt(
  chat: ChatToolkit,
  request: ChatRequest,
): Promise<Pick<ChatRound, 'system' | 'messages'>> {
  const callerText = joinSystemTexts(request.messages);
  // Who wants JSON has said all that the model needs to know.
  const ownPrompt = callerText && request.json ? '' : await writeOwnPrompt(chat, request);
  const system = [ownPrompt, callerText].filter(Boolean).join('\n\n');
  return { system, messages: withoutSystemMessages(request.messages) };
}

async function writeOwnPrompt(chat: ChatToolkit, { skipsIdentity, tools }: ChatRequest): Promise<string> {
  const toolsAvailable = tools.length > 0;
  const identity = skipsIdentity
    ? [texts.NEUTRAL_IDENTITY]
    : [
        (await chat.assembleLumoraIdentity(tools)) ?? texts.FALLBACK_IDENTITY,
        buildRecallGuidance({ surface: 'canvas', toolsAvailable, offeredTools: tools }),
      ];
  // A model that reads of tools it does not have makes up their results.
  return [...identity, ...(toolsAvailable ? describeToolWork(tools) : [])].join('\n\n');
}

function describeToolWork(tools: ToolDefinition[]): string[] {
  const list = tools.map(({ name, description }) => `- ${name}: ${description ?? ''}`);
  return [
    texts.DOCUMENT_WORKFLOW,
    texts.TOOL_GUIDELINES,
    ['**Available tools:**', ...list].join('\n'),
    texts.WORKSPACE_GUIDE,
    texts.ANSWER_SEGMENTS,
    texts.NO_MADE_UP_CALLS,
    texts.NATURAL_THINKING,
    texts.CLOSING,
  ];
}
