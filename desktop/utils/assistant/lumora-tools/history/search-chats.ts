import { listIds } from '#base/files/list-ids.js';
import type { OverlayConversation } from '#shared/lumora/lumora-chat.js';
import { cutTextStart, shortenText } from '#shared/texts/cut-text.js';
import { foldText, WORD } from '#shared/texts/fold-text.js';
import { foldedPattern } from '#shared/texts/folded-pattern.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { isFormOf, type QueryWord, readQueryWords } from '#store/words/query-words.js';
import type { ConversationStore } from '../../lumora-conversations/conversation-store.js';
import { tellEnd } from '../../lumora-conversations/tell-end.js';
import { readCount, requireText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { LumoraTool } from '../tool-types.js';

/** They stand in every question and say nothing of what it is about. */
const STOP_WORDS = new Set(
  (
    'what when where which while this that those these with from into they them their have been were will would ' +
    'could should some such than then about over your mine ours just also only'
  ).split(' '),
);
const SHORTEST_WORD = 4;
/** So many matches are looked at for each one that is shown: the newest of them count. */
const SPARE_MATCHES = 3;
const SNIPPET_BEFORE = 60;
const SNIPPET_AFTER = 140;

/** Answers where a text in lower case contains it, or -1. */
type Term = (searched: string) => number;

type Match = ReturnType<typeof describeMatch>;

export function createChatSearch({
  getGlobalChatsDir,
  readConversation,
}: Pick<ConversationStore, 'getGlobalChatsDir' | 'readConversation'>): LumoraTool['run'] {
  return async function searchGlobalChats(args, { conversation: current }) {
    const query = requireText(args, 'query');
    const limit = readCount(args, 'limit', { fallback: 10, max: 30 });
    const currentConversationOnly = args.currentConversationOnly === true;

    const terms = readTerms(query);
    const matches: Match[] = [];
    const otherIds = currentConversationOnly ? [] : await listOtherIds(current.id);
    let unread = 1 + otherIds.length;
    for (const id of [current.id, ...otherIds]) {
      unread -= 1;
      // The file of the open conversation may hold the beginning of the reply that asks.
      // One that cannot be read must not hide the others.
      const conversation = id === current.id ? current : await readConversation(id).catch(() => null);
      if (conversation) matches.push(...findMatches(conversation, terms, conversation === current));
      if (matches.length >= limit * SPARE_MATCHES) break;
    }
    const best = matches.slice(0, limit * SPARE_MATCHES).sort(compareMatches);
    const results = best.slice(0, limit);
    return {
      query,
      resultCount: results.length,
      totalMatched: best.length,
      currentConversationOnly,
      results,
      // Enough was found in the newer ones.
      ...(unread > 0 && { olderChatsNotSearched: unread }),
    };
  };

  /** Newest first: their names begin with the time. */
  async function listOtherIds(currentId: string): Promise<string[]> {
    const folder = await getGlobalChatsDir();
    if (!folder) throw new ToolError('Global chats directory not available');
    try {
      const ids = await listIds(folder, (id) => id !== currentId);
      return ids.sort((a, b) => b.localeCompare(a));
    } catch (error) {
      throw new ToolError(`Failed to list conversations: ${errorMessage(error)}`);
    }
  }
}

/** The whole query, then its telling words: the first that a message contains is what its snippet shows. */
function readTerms(query: string): Term[] {
  const whole = query.toLowerCase();
  const words = whole.split(/[^\p{L}\p{M}\p{N}_]+/u);
  const long = words.filter((word) => word.length >= SHORTEST_WORD && !STOP_WORDS.has(word));
  return [
    ...[whole, ...long].map(placeOf),
    // A "vet" is no "velvet", and Chinese has no blanks between its words.
    ...readQueryWords(query).flatMap((word): Term[] => {
      if (word.isInside) return [placeOf(word.stem)];
      return word.stem.length < SHORTEST_WORD ? [(searched) => findForm(searched, word)] : [];
    }),
  ];
}

function placeOf(text: string): Term {
  const pattern = new RegExp(foldedPattern(text), 'i');
  return (searched) => searched.search(pattern);
}

function findForm(searched: string, word: QueryWord): number {
  if (!foldText(searched).includes(word.stem)) return -1;
  for (const { 0: run, index } of searched.matchAll(WORD)) if (isFormOf(foldText(run), word)) return index;
  return -1;
}

function findMatches(conversation: OverlayConversation, terms: readonly Term[], isCurrent: boolean) {
  return conversation.messages.flatMap((message, index) => {
    const content = message.role === 'assistant' ? tellEnd(message) : message.content;
    for (const term of terms) {
      const position = term(content);
      if (position < 0) continue;
      return [describeMatch(conversation, index, cutSnippet(content, position), isCurrent)];
    }
    return [];
  });
}

function describeMatch(
  { id, title, messages }: OverlayConversation,
  messageIndex: number,
  snippet: string,
  isCurrentConversation: boolean,
) {
  const { role, timestamp, viewAtTime } = messages[messageIndex]!;
  return {
    conversationId: id,
    conversationTitle: title || 'Untitled chat',
    role,
    timestamp: timestamp ?? null,
    viewAtTime: viewAtTime ?? null,
    snippet,
    messageIndex,
    isCurrentConversation,
  };
}

function cutSnippet(text: string, position: number): string {
  const before = cutTextStart(text.slice(0, position), SNIPPET_BEFORE);
  const after = shortenText(text.slice(position), SNIPPET_AFTER);
  return `${before.length < position ? '…' : ''}${before}${after}`;
}

function compareMatches(a: Match, b: Match): number {
  if (a.isCurrentConversation !== b.isCurrentConversation) return a.isCurrentConversation ? -1 : 1;
  return (b.timestamp ?? '').localeCompare(a.timestamp ?? '');
}
