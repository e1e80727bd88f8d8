import { z } from 'zod';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { dateOfEvent } from '#shared/memory/date-of-event.js';
import { withoutTurn } from '#shared/memory/turn-tag.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { AddTool, ReadMemories } from './tool-registrar.js';

const STOP_WORDS = new Set(
  (
    'how does what where when why the and or but in on at to for of with by from about through during before ' +
    'after above below up down out off over under again further then once work works working'
  ).split(' '),
);

const SEARCH_TIPS = `📋 **Search Tips**:
   • Use keywords: "authentication", "API", "error"
   • Search by type: add typeFilter like "claude_conversation"
   • Search by tags: use tags parameter
   • For documents: use get-document-chunks instead
`;

export function addMemorySearchTool(
  addTool: AddTool,
  readMemories: ReadMemories,
  getExchanges: MemoryManager['getExchanges'],
): void {
  addTool(
    'memory-search',
    '🔍 Enhanced exact string search with intelligent feedback. For document content, use get-document-chunks instead.',
    {
      query: z
        .string()
        .describe(
          "Search query using exact string matching. Examples: 'authentication', 'error', 'consciousness'",
        ),
      maxResults: z.number().min(1).max(100).default(10).describe('Maximum number of results to return'),
      typeFilter: z
        .string()
        .optional()
        .describe('Optional filter to match memory type (e.g., journal_entry, milestone)'),
      tags: z.array(z.string()).default([]).describe('Optional array of tags to filter results by'),
    },
    async ({ query, maxResults, typeFilter, tags }) => {
      const isIn = createPhraseFilter(query);
      const matching = (await readMemories()).filter(
        (entry) =>
          (!typeFilter || entry.type === typeFilter) &&
          (tags.length === 0 || entry.tags?.some((tag) => tags.includes(tag))) &&
          [entry.content, readConversationTitle(entry), ...(entry.tags ?? [])].some(isIn),
      );
      const exchanges = await getExchanges();
      const found = await exchanges.pickOnce(matching);
      if (found.length === 0) return describeNothingFound(query);
      const shown = await exchanges.listWhole(found.slice(0, maxResults));
      return [
        `Found ${found.length} matching entries for "${query}"\n🔤 Using exact string matching`,
        `Showing top ${shown.length}:`,
        shown.map(describeEntry).join('\n\n'),
      ].join('\n\n');
    },
  );
}

function describeNothingFound(query: string): string {
  const keywords = query
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length > 2 && !STOP_WORDS.has(word))
    .slice(0, 3);
  const quoted = keywords.map((word) => `"${word}"`).join(', ');
  return `❌ Found 0 results for "${query}"\n\n💡 **Try These Keywords**: ${quoted}\n\n${SEARCH_TIPS}`;
}

function describeEntry(entry: StoredEntry, place: number): string {
  const { type, timestamp } = entry;
  const tags = withoutTurn(entry.tags) ?? [];
  const lines = [`--- Entry ${place + 1} ---`, `Type: ${type}`];
  const date = dateOfEvent(entry) ?? timestamp;
  if (date) lines.push(`Date: ${date}`);
  if (tags.length > 0) lines.push(`Tags: ${tags.join(', ')}`);
  return [...lines, '', writeForModels(entry), ''].join('\n');
}
