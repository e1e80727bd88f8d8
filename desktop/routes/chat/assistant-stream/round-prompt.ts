import {
  type ChatMessage,
  joinSystemTexts,
  readKnownTime,
  withoutSystemMessages,
} from '../../../utils/models/chat/chat-messages.js';
import { buildRecallGuidance } from '../../../utils/models/chat/recall-guidance.js';
import { buildSystemAnchor } from '../../../utils/models/chat/system-anchor.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { AssistantTurn } from './assistant-turn.js';

/** What the model is told. The rounds of a turn add to the messages. */
export type RoundPrompt = { system: string; messages: ChatMessage[] };

const FALLBACK_IDENTITY = 'You are Lumora, an AI assistant running in the Kestrelbay desktop application.';

export async function composePrompt(chat: ChatToolkit, turn: AssistantTurn): Promise<RoundPrompt> {
  const toolsAvailable = turn.tools.length > 0;
  const system = [
    buildSystemAnchor(turn.tools, readKnownTime(turn.messages)),
    (await chat.assembleLumoraIdentity(turn.tools)) ?? FALLBACK_IDENTITY,
    buildRecallGuidance({ surface: 'canvas', toolsAvailable, offeredTools: turn.tools }),
    describeTools(turn.tools),
    joinSystemTexts(turn.messages),
  ]
    .filter(Boolean)
    .join('\n\n');
  return { system, messages: withoutSystemMessages(turn.messages) };
}

/** What each does stands in its own description. */
function describeTools(tools: ToolDefinition[]): string {
  if (tools.length === 0) return '';
  const has = (tool: string) => tools.some(({ name }) => name === tool);
  const hints = [
    ...(has('write-self-note')
      ? [
          'When referring to yourself or your identity, use search_self_memory, write-self-note, or lumora-keystone-propose.',
        ]
      : []),
    ...(has('keystone-list') ? ['When referring to the user, use keystone-propose or keystone-list.'] : []),
  ];
  const usage = `**TOOL USAGE:**
You have access to real function-calling tools. Call them through the structured function-calling interface; never describe or fake a call. Do not describe the tool call as text. Do not write fake JSON or pretend tool output.`;
  return [usage, hints.join(' ')].filter(Boolean).join('\n\n');
}
