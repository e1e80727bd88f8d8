import { noteMissingEnd } from '#shared/chat/half-answer.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { readAuthor } from '#shared/graph/message-author.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { CHAT_INPUT_TYPES, CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import { mapFamilyNodes } from '#shared/models/catalog.js';
import { listOf, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import { authorLine } from '../streams/message-author.js';
import type { HistoryOptions } from './history-options.js';
import { nodeTimePrefix } from './message-time.js';
import { assistantMessage, type ProviderMessage, userMessage } from './provider-message.js';
import { describeRoundtable } from './roundtable-answers.js';
import { formatToolCallForHistory } from './tool-call-text.js';
import { describeWork } from './work-text.js';

/** Tells a model which of the answers are not its own. */
const SPEAKERS: Record<string, string> = {
  ...mapFamilyNodes('Response', ({ family }) => `[${family}]: `),
  geminiResponse: '',
};

type TurnOptions = HistoryOptions & {
  /** A new roundtable hears what each model said in an earlier one, not only the synthesis. */
  isForRoundtable: boolean;
};

/** What one node of the conversation adds to the history. */
export function buildTurnMessages(node: CanvasNode, options: TurnOptions): ProviderMessage[] {
  const { type = '', data } = node;
  const prefix = nodeTimePrefix(node);
  const message = textOf(data.userMessage);
  const content = restoreCode(textOf(data.content), data);
  const signed = (text: string) => authorLine(readAuthor(node)) + text;

  if (type === 'memo') {
    return content ? [userMessage(`### ${data.label || 'Prior Conversation Summary'}\n\n${content}`)] : [];
  }
  if (CHAT_INPUT_TYPES.has(type)) return message ? [userMessage(prefix + signed(message))] : [];
  if (type === 'enhancedLumoraResponse') {
    const isDetailed = options.isForRoundtable && !options.compactRoundtableContext && !options.forAssistant;
    const text = isDetailed
      ? describeRoundtable(data.roundtableResults)
      : content && `### Orchestrator Synthesis\n\n${content}${noteMissingEnd(data)}`;
    return text ? [assistantMessage(prefix + text)] : [];
  }
  if (CHAT_RESPONSE_TYPES.has(type)) {
    return content
      ? [assistantMessage(prefix + speakerOf(type, options) + content + noteMissingEnd(data))]
      : [];
  }
  const work = describeWork(node);
  if (work) return [userMessage(work)];
  if (options.forAssistant) return [];

  if (type === 'orchestratorInput') {
    return message ? [userMessage(prefix + signed(message))] : [];
  }
  const calls = type === 'toolCall' ? [data] : type === 'toolCallGroup' ? listOf(data.toolCalls) : [];
  return calls
    .map(recordOf)
    .filter(({ toolName }) => toolName || type === 'toolCallGroup')
    .map((call) => assistantMessage(formatToolCallForHistory(call)));
}

function speakerOf(type: string, { forAssistant }: HistoryOptions): string {
  if (forAssistant) return type === 'lumoraResponse' ? '[Chat]: ' : '';
  return ownValue(SPEAKERS, type) ?? '';
}
