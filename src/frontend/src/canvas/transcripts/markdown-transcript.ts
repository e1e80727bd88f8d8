import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { toLine } from '#shared/texts/to-line.js';
import { localDay } from '#shared/values/local-day.js';
import { textOf } from '#shared/values/unknown-values.js';
import { type ConversationChain, findConversationChains } from './conversation-chains.js';
import { type AnswerMessage, chainToMessages, type LinearMessage } from './linear-messages.js';
import { describeToolCall } from './tool-call-lines.js';

type TranscriptOptions = {
  projectName?: string;
  /** Names the context that the models were given. */
  includeContextHints?: boolean;
  /** Tool results can hold the user's memories and files. */
  includeToolResults?: boolean;
};

/** All conversations of a graph as one text to read and to share. */
export function exportGraphAsMarkdown(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  {
    projectName = 'Kestrelbay Conversation Export',
    includeContextHints = true,
    includeToolResults = false,
  }: TranscriptOptions = {},
): string {
  const chains = findConversationChains(nodes, edges);
  const blocks = [
    `# ${projectName}`,
    `*Exported from Kestrelbay Knowledge Studio — ${localDay(Date.now())}*`,
    ...(chains.length > 0
      ? chains.flatMap(writeChain)
      : ['_This graph has no conversation chains to export._']),
  ];
  return `${blocks.join('\n\n').trimEnd()}\n`;

  function writeChain({ label, lastTimestamp, nodeIds }: ConversationChain, index: number): string[] {
    // A heading ends with its line.
    const title = toLine(label);
    return [
      '---',
      `## ${chains.length > 1 ? `Conversation ${index + 1}: ${title}` : title}`,
      ...(lastTimestamp ? [`*Last activity: ${lastTimestamp}*`] : []),
      ...chainToMessages(nodes, edges, nodeIds).flatMap(writeMessage),
    ];
  }

  function writeMessage(message: LinearMessage): string[] {
    switch (message.role) {
      case 'user':
        return message.isPressed
          ? [`_${message.content}_`]
          : [`### ${message.author ?? 'User'}`, message.content.trim()];
      case 'assistant':
        return writeAnswer(message);
      case 'tool':
        return [
          '#### Tools',
          message.toolCalls.map((call) => describeToolCall(call, includeToolResults)).join('\n'),
        ];
      case 'context':
        return includeContextHints ? [`> **Context:** ${message.content}`] : [];
      case 'image':
        return [`_[Image: ${message.imageData.fileName}]_`];
    }
  }
}

function writeAnswer({
  provider,
  content,
  segments,
  missingEnd,
  roundtableResults = [],
}: AnswerMessage & { content: string }): string[] {
  const texts =
    segments.length > 0
      ? segments.filter(({ type }) => type === 'assistantText').map((segment) => textOf(segment.content))
      : [content];
  const opinions = roundtableResults.flatMap(({ model = 'model', provider, text, response }) => {
    const said = textOf(text) || textOf(response);
    return said.trim() ? [`**${provider ? `${model} · ${provider}` : model}**`, said] : [];
  });
  return [
    provider ? `### Assistant (${provider})` : '### Assistant',
    ...texts.filter(Boolean).map((text) => text.trim()),
    ...(missingEnd ? [missingEnd] : []),
    ...(roundtableResults.length > 0 ? ['#### Roundtable', ...opinions] : []),
  ];
}
