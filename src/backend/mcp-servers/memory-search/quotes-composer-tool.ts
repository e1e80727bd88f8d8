import { z } from 'zod';
import { tagValue } from '#shared/memory/tag-value.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { dayOf } from '#shared/values/local-day.js';
import { isAskedByAi } from '#store/exchanges/user-voice.js';
import { isImportedTalk } from '#store/imports/imported.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { AddTool, ReadMemories } from './tool-registrar.js';

const texts = z.array(z.string());

const SPOKEN_TYPES = ['chat', 'cursor_chat'];

/** Unless the agent names others: what was said in them was written for a job, not as the user talks. */
const UNQUOTED_CONVERSATIONS = [
  'application-human-ai-collaboration-lead',
  'openai-application-human-ai-collaboration-lead',
  'test-openai-role-application',
];

const input = {
  query: z.string().describe('Search query for pulling quotes'),
  maxResults: z.number().min(1).max(50).default(15).describe('Maximum entries to scan'),
  maxLines: z.number().min(1).max(200).default(40).describe('Maximum quote lines to return'),
  minLen: z.number().min(10).max(400).default(30).describe('Minimum line length'),
  maxLen: z.number().min(40).max(2000).default(220).describe('Maximum line length'),
  includeAssistant: z.boolean().default(false).describe('Whether to include assistant-authored lines'),
  includeTypes: texts
    .optional()
    .describe('Restrict to these memory types (default: chats and imported conversations)'),
  includeTags: texts.optional().describe('Require at least one of these tags (default speaker:user)'),
  excludeTags: texts
    .default([])
    .describe('Exclude any entries with these tags (default consolidation,summary,speaker:assistant)'),
  minTimestamp: z.number().optional().describe('Discard entries older than this epoch ms'),
  excludeConversations: texts.optional().describe('Exclude memories whose conversation:<name> tag matches'),
  perConversationCap: z.number().min(1).max(20).default(3).describe('Limit quotes per conversation'),
};

type QuoteRequest = z.output<z.ZodObject<typeof input>>;
type Quote = { text: string; citation: Pick<StoredEntry, 'type' | 'timestamp' | 'tags'> };

export function addQuotesComposerTool(addTool: AddTool, readMemories: ReadMemories): void {
  addTool(
    'quotes-composer',
    "Collect verbatim lines from memory-search results and return with citations. Use to build essays from user's own words.",
    input,
    async (request) => {
      const isAskedFor = createPhraseFilter(request.query);
      const quotable = (await readMemories()).filter(
        (entry) => isQuotable(entry, request) && isAskedFor(entry.content),
      );
      const quotes = composeQuotes(quotable.slice(0, request.maxResults), request);
      const heading = `Collected ${quotes.length} quotes for query: "${request.query}"`;
      const text = [heading, ...quotes.map(describeQuote)].join('\n');
      // Some agents show their model this text alone, and others only what is structured.
      return { content: [{ type: 'text', text }], structuredContent: { quotes }, quotes };
    },
  );
}

function describeQuote({ text, citation: { type, timestamp } }: Quote): string {
  return `- "${text}" (${[type, dayOf(timestamp)].filter(Boolean).join(', ')})`;
}

function isQuotable(entry: StoredEntry, request: QuoteRequest): boolean {
  const { type, tags = [], timestamp } = entry;
  const isOfWantedType = request.includeTypes?.length
    ? request.includeTypes.includes(type)
    : SPOKEN_TYPES.includes(type) || isImportedTalk(entry);
  const requiredTags = request.includeTags?.length ? request.includeTags : ['speaker:user'];
  const excludedTags = ['consolidation', 'summary', ...request.excludeTags];
  if (!request.includeAssistant) excludedTags.push('speaker:assistant');
  const conversation = conversationOf(entry);
  const unquoted = request.excludeConversations?.length
    ? request.excludeConversations
    : UNQUOTED_CONVERSATIONS;
  const time = new Date(timestamp ?? '');
  return (
    isOfWantedType &&
    requiredTags.some((tag) => tags.includes(tag)) &&
    // What an AI has sent to another one stands there as if the user had said it.
    !(tags.includes('speaker:user') && isAskedByAi(entry)) &&
    !excludedTags.some((tag) => tags.includes(tag)) &&
    (!conversation || !unquoted.includes(conversation)) &&
    // Importers that found no date left the epoch behind.
    time.getUTCFullYear() !== 1970 &&
    !(time.getTime() < (request.minTimestamp ?? Number.NEGATIVE_INFINITY))
  );
}

function composeQuotes(entries: StoredEntry[], request: QuoteRequest): Quote[] {
  const { query, minLen, maxLen, maxLines, perConversationCap } = request;
  const isAskedFor = createPhraseFilter(query);
  const quotes: Quote[] = [];
  const quoted = new Set<string>();
  const countByConversation = new Map<string, number>();
  for (const entry of entries) {
    const conversation = conversationOf(entry);
    for (const text of splitIntoSentences(entry.content)) {
      if (quotes.length >= maxLines) return quotes;
      const count = countByConversation.get(conversation) ?? 0;
      const key = text.toLowerCase();
      if (count >= perConversationCap || text.length < minLen || text.length > maxLen) continue;
      if (quoted.has(key) || !isAskedFor(text)) continue;
      quoted.add(key);
      countByConversation.set(conversation, count + 1);
      const { type, timestamp, tags } = entry;
      quotes.push({ text, citation: { type, timestamp, tags } });
    }
  }
  return quotes;
}

function splitIntoSentences(text: string): string[] {
  return text.split(/(?<=[.!?])\s+|\n+/).map((sentence) => sentence.trim());
}

/** Records of no conversation count as one. */
function conversationOf(entry: StoredEntry): string {
  return tagValue(entry.tags, 'conversation:') ?? '';
}
