import type { ChatMessage } from '#desktop/utils/models/chat/chat-messages.js';
import { withoutContext, withoutTime } from '#shared/memory/spoken-text.js';
import { isAsLongAs } from '#shared/texts/is-as-long-as.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

const QUOTED_PHRASE = /"([^"]{2,60})"/;
const MIN_LETTERS = 3;
const MAX_WORDS = 3;
const MAX_LENGTH = 120;
const FALLBACK_QUERY = 'Kestrelbay';
const DEFAULT_MAX_RESULTS = 5;

/** The user's last message in words. Empty when there is none. */
export function findQuestion(messages: ChatMessage[]): string {
  const message = messages.findLast(
    ({ role, content }) => role === 'user' && typeof content === 'string' && content.trim() !== '',
  );
  return withoutTime(withoutContext(String(message?.content ?? '')));
}

/** A memory search without a query or a time finds nothing, so it gets one from what the user asked. */
export function completeSearch(args: JsonRecord, question: string): JsonRecord {
  if (args.query || args.after || args.before) return args;
  return { ...args, query: deriveQuery(question), maxResults: args.maxResults ?? DEFAULT_MAX_RESULTS };
}

function deriveQuery(question: string): string {
  const phrase = QUOTED_PHRASE.exec(question)?.[1];
  if (phrase) return phrase;
  const words = question
    .replace(/[^\p{L}\p{M}\p{N}\s_-]+/gu, ' ')
    .split(/\s+/)
    .filter((word) => isAsLongAs(MIN_LETTERS, word));
  return words.slice(0, MAX_WORDS).join(' ').slice(0, MAX_LENGTH) || FALLBACK_QUERY;
}
