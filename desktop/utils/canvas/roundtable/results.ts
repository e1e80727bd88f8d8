import type { RoundtableResult } from '#shared/graph/roundtable-run.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { NO_TEXT_NOTICE } from '../../models/chat/no-text-notice.js';

/** What a participant has said last; empty where a tool call came after it. */
export function latestText({ thread, text }: RoundtableResult): string {
  const entries = listOf(thread);
  if (entries.length === 0) return textOf(text);
  const last = recordOf(entries.at(-1));
  return last.type === 'toolCall' ? '' : textOf(last.text);
}

/** Who said it. */
export function nameResult({ provider, model }: RoundtableResult): string {
  return `${provider}/${model}`;
}

/** The texts in a provider's answer. */
export function listTexts(turns: JsonRecord[]): string[] {
  return turns.flatMap(({ type, content }) => (type === 'assistantText' ? [textOf(content)] : []));
}

/** Of these, what the model has really said. */
export function listSpokenTexts(turns: JsonRecord[]): string[] {
  return listTexts(turns).filter((text) => text.trim() && text !== NO_TEXT_NOTICE);
}

/** The last text: what a model says before it calls a tool is no answer yet. */
export function findAnswer(turns: JsonRecord[]): string {
  return listSpokenTexts(turns).at(-1) ?? '';
}

/**
 * The tool call that a turn stands for, whichever provider's words tell it. Undefined for a turn of another type, and for
 * a call of "tool" itself, which some models make.
 */
export function readToolCall(turn: JsonRecord) {
  const { type, name, toolName, tool, toolArgs, toolResult, result, status } = turn;
  const args = turn.arguments ?? toolArgs ?? {};
  const calledName = [name, toolName, tool, recordOf(toolArgs).name].map(textOf).find(Boolean);
  if (type !== 'toolCall' || !calledName || calledName === 'tool') return;
  return {
    type: 'toolCall',
    name: calledName,
    args,
    result: result ?? toolResult ?? {},
    status: textOf(status) || 'success',
  };
}
