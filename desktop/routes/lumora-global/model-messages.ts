import type {
  OverlayAssistantMessage,
  OverlayMessage,
  OverlayToolCall,
  OverlayUserMessage,
} from '#shared/lumora/lumora-chat.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { tellEnd } from '../../utils/assistant/lumora-conversations/tell-end.js';
import { annotateExecutedToolCalls } from '../../utils/assistant/lumora-streaming/annotate-tool-calls.js';
import type { ChatMessage } from '../../utils/models/chat/chat-messages.js';
import { isRefusal } from '../../utils/tools/consent/ask-first.js';

/** What the model alone reads around the user's new message. */
export type MessageNotes = { before?: string; after?: string };

type ToldMessage = { role: string; content: string; toolCalls?: { name: string }[] };

/** Such as "Saturday, July 4, 2026 at 14:05 GMT+02:00". */
const TIME_FORMAT = {
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
  timeZoneName: 'longOffset',
} as const;

/** What there is to tell of a screen. */
export type DescribeView = (view: string) => string;

/**
 * The conversation as a model gets it, with the user's new message last. Each message reads the same in every later
 * request, so that the providers know all but the newest and bill a fraction.
 */
export function composeMessages(
  messages: readonly OverlayMessage[],
  describeView: DescribeView,
  { before = '', after = '' }: MessageNotes = {},
): ChatMessage[] {
  // The system prompt tells of the first.
  const knownViews = new Set<string | null | undefined>([findFirstView(messages)]);
  // Made anew: the user may travel to another time zone while the application runs.
  const clock = new Intl.DateTimeFormat('en-US', TIME_FORMAT);
  const told = messages.flatMap((message): ToldMessage[] => {
    if (message.role === 'user') {
      const { viewAtTime: view } = message;
      const news = view && !knownViews.has(view) ? `\n${describeView(view)}` : '';
      knownViews.add(view);
      return [withSituation(message, clock, news)];
    }
    // A model that reads the system's notices as its own words goes on in their manner.
    return message.isNotice ? [] : [withoutUndoneCalls(message)];
  });
  const newest = told.at(-1);
  if (newest) told[told.length - 1] = { ...newest, content: `${before}${newest.content}${after}` };
  return annotateExecutedToolCalls(told);
}

/** Where the user was when the conversation began. */
export function findFirstView(messages: readonly OverlayMessage[]): string | undefined {
  return messages.find(({ role }) => role === 'user')?.viewAtTime ?? undefined;
}

function withSituation(message: OverlayUserMessage, clock: Intl.DateTimeFormat, news: string): ToldMessage {
  const { role, content, timestamp, viewAtTime, viewContext = {} } = message;
  const time = clock.format(new Date(timestamp));
  const place = viewAtTime ? ` on the view \`${viewAtTime}\`` : '';
  const context = Object.keys(viewContext).length > 0 ? describeContext(viewContext) : '';
  return { role, content: `[Sent ${time}${place}]${news}${context}\n\n${content}` };
}

function describeContext(viewContext: JsonRecord): string {
  return `\nExtra view context: \`\`\`json\n${JSON.stringify(viewContext, null, 2)}\n\`\`\``;
}

/** What was not done, or nobody knows whether it was, the model must not count on. */
function withoutUndoneCalls(message: OverlayAssistantMessage): ToldMessage {
  const { role, toolCalls } = message;
  const listNames = (isMeant: (call: OverlayToolCall) => boolean) =>
    [...new Set(toolCalls.filter(isMeant).map(({ name }) => name))].join(', ');
  const broken = listNames(({ status }) => status === 'pending');
  const refused = listNames(({ status, result }) => status === 'error' && isRefusal(result));
  const failed = listNames(({ status, result }) => status === 'error' && !isRefusal(result));
  const content = [
    tellEnd(message),
    broken && `(I was cut off while ${broken} ran, and do not know what came of it.)`,
    refused && `(I have not done ${refused}: the user did not allow it.)`,
    failed && `(I tried ${failed}, which failed.)`,
  ];
  return {
    role,
    content: content.filter((text) => text.trim()).join('\n\n'),
    toolCalls: toolCalls.filter(({ status }) => status === 'success'),
  };
}
