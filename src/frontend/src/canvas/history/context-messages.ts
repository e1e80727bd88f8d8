/*
 * Turns nodes outside the conversation into user messages for a model. The type of a node picks
 * its describer from one table, which settles both whether the node counts as context and what is
 * said of it. Whatever shape a describer answers in, its texts join one flat list, without the
 * empty ones and in the order of the nodes. Callers sort the nodes with isContextNode first, as a
 * type outside the table has nothing to describe it.
 */
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { errorMessage, ownValue, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../graph/to-text.js';
import { detectCodeLanguage } from '../nodes/code/detect-code-language.js';
import { describeContextFile } from './context-file.js';
import type { HistoryOptions } from './history-options.js';
import { fence } from './markdown.js';
import { describeContextProfile, describeProfile, describeUser } from './profile-context.js';
import { type ProviderMessage, userMessage } from './provider-message.js';

type Describe = (data: NodeData, options: HistoryOptions) => string | string[] | Promise<string>;

/** What nodes that are no part of the conversation tell the model. Each text is a message, unless it is empty. */
const CONTEXT_TEXTS: Record<string, Describe> = {
  codeFile: ({ content, filePath, language }) =>
    ifFilled(
      content,
      (code) =>
        `### Code File: ${filePath || 'untitled'}\n\n${fence(code, detectCodeLanguage(textOf(language), textOf(filePath)))}\n`,
    ),

  shellOutput: ({ output, command = '', status = '', exitCode }) =>
    ifFilled(output, (text) => {
      // Tests for undefined and null rather than truthiness, so that a code of 0 still shows, as "
      // (exit 0)".
      const exit = exitCode === undefined || exitCode === null ? '' : ` (exit ${exitCode})`;
      return `### Shell Output: \`${command}\`\n\n**Status:** ${status}${exit}\n\n${fence(text)}\n`;
    }),

  textContextBlock: ({ content }) =>
    ifFilled(
      content,
      (text) =>
        `### Manual Context Block\n\n**Note:** This is manually added context data that should be used for reference.\n\n${text}\n`,
    ),

  fileContextBlock: describeContextFile,

  // What it shows of the nodes before it, the model reads there.
  textOutput: ({ label = '', textToDisplay, iframeResult }) => [
    ...(textToDisplay ? [`### Context Information: ${label}\n\n${textToDisplay}`] : []),
    ...(iframeResult ? [`### Interactive Result: ${label}\n\n${toText(iframeResult)}`] : []),
  ],

  codeNode: ({ label, scriptOutput }) =>
    ifFilled(
      toText(scriptOutput ?? ''),
      (text) => `### Script Output: ${label || 'Script'}\n\n${fence(text)}\n`,
    ),

  userContext: describeUser,
  profileContext: describeProfile,
  contextProfile: describeContextProfile,
  // The server adds keystones to every request by itself.
  keystone: () => '',
};

/**
 * Looks at own keys only, or a type named "constructor" would match what objects inherit. A
 * keystone counts as context too, though it yields no message.
 */
export function isContextNode({ type = '' }: CanvasNode): boolean {
  return Object.hasOwn(CONTEXT_TEXTS, type);
}

export async function buildContextMessages(
  nodes: CanvasNode[],
  options: HistoryOptions,
): Promise<ProviderMessage[]> {
  const messages: ProviderMessage[] = [];
  for (const { type = '', data } of nodes) {
    // Caught inside the loop, so that a node that fails costs its own messages but not those of
    // the others.
    try {
      // The await settles promises and lets plain values through; flat() then levels both shapes:
      // 'a' becomes ['a'], while ['a', 'b'] stays two texts and so two messages.
      const texts = [await ownValue(CONTEXT_TEXTS, type)!(data, options)].flat();
      messages.push(...texts.filter(Boolean).map(userMessage));
    } catch (error) {
      console.warn(`[NodeCanvas] A ${type} node is left out of the history: ${errorMessage(error)}`);
    }
  }
  return messages;
}

/**
 * Blank text comes back as '' without a call to describe, so no heading stands over nothing, and
 * buildContextMessages drops it.
 */
function ifFilled(value: unknown, describe: (text: string) => string): string {
  const text = textOf(value).trim();
  return text && describe(text);
}
