import { summarizeMemories } from '#desktop/memory/summarize-memories.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { readCount, requireText } from '../arguments.js';
import type { BuiltInTool, ToolCall, ToolServices } from '../built-in-tool.js';
import { describeParameters, flag, number, text, texts } from '../parameters.js';
import { readMemory } from './read-memory.js';
import { searchMemory } from './search-memory.js';

const maxResults = number();

export const memoryTools: BuiltInTool[] = [
  {
    name: 'memory-search',
    description:
      "Searches the user's memories, past conversations and notes, by query, dates or both. read_memory gives what is clipped.",
    parameters: describeParameters({
      query: text(),
      maxResults,
      type: text('Such as conversation or memo'),
      tags: texts('Any of these'),
      projectId: text('Left out: everywhere'),
      after: text('Such as 2026-05-15'),
      before: text(),
      evidence: flag('What was said, no summaries'),
    }),
    needsYes: false,
    run: searchMemory,
  },
  {
    name: 'read_memory',
    description: 'Reads one memory in full; with expand, also the exchange around it or behind a summary.',
    parameters: describeParameters(
      {
        id: text(),
        expand: flag(),
        window: number('Turns before and after'),
      },
      ['id'],
    ),
    needsYes: false,
    run: readMemory,
  },
  {
    name: 'search-conversation-history',
    description:
      'Finds exact words in the parts of this conversation that the user has bypassed, and that you therefore do not see.',
    parameters: describeParameters({ query: text(), maxResults }, ['query']),
    hasWork: ({ bypassedNodes }) => listOf(bypassedNodes).length > 0,
    needsYes: false,
    run: searchBypassedNodes,
  },
  {
    name: 'conversation-search',
    description:
      'Finds past conversations by words in their titles and summaries. With expand, read_memory goes on from an id.',
    parameters: describeParameters({ query: text(), maxResults }, ['query']),
    hasWork: hasSummaries,
    needsYes: false,
    run: findConversations,
  },
  {
    name: 'conversation-summaries',
    description: 'Lists past conversations with their summaries.',
    parameters: describeParameters({ maxResults }),
    hasWork: hasSummaries,
    needsYes: false,
    run: (args, call) => findSummaries('', args, call),
  },
  {
    name: 'memory-info',
    description: 'Counts the memories, with their types and times.',
    parameters: describeParameters({}),
    needsYes: false,
    run: summarizeStore,
  },
];

function searchBypassedNodes(args: JsonRecord, { bypassedNodes }: ToolCall) {
  const query = requireText(args, 'query');
  if (!Array.isArray(bypassedNodes)) {
    // Not every chat sends them along, and the model would tell the user that there are none.
    return { query, results: [], note: 'What the user has bypassed cannot be searched in this chat.' };
  }
  const nodes = bypassedNodes.filter(isRecord);
  if (nodes.length === 0) {
    return { query, results: [], note: 'Nothing of this conversation has been bypassed.' };
  }
  const isIn = createPhraseFilter(query);
  const found = nodes.filter(({ content }) => isIn(textOf(content)));
  const results = found.slice(0, readCount(args, 'maxResults', { fallback: 5, max: 50 }));
  return { query, results, totalMatches: found.length };
}

async function hasSummaries({ memoryManager }: ToolServices): Promise<boolean> {
  return (await memoryManager.countByType('conversation_summary')) > 0;
}

async function findSummaries(query: string, args: JsonRecord, { memoryManager }: ToolCall) {
  const isIn = createPhraseFilter(query);
  const found = Object.entries(await memoryManager.getConversationSummaries())
    .map(([title, summary]) => ({ title, summary }))
    .filter(({ title, summary }) => isIn(`${title}\n${summary}`));
  const results = found.slice(0, readCount(args, 'maxResults', { fallback: 10, max: 100 }));
  const summaries = await memoryManager.search('', {
    type: 'conversation_summary',
    max: Number.POSITIVE_INFINITY,
  });
  for (const result of results) {
    keepMarks(result, ...summaries.filter(({ content }) => content === result.summary));
  }
  return { results, totalMatches: found.length };
}

/** Most conversations have no summary. */
async function findConversations(args: JsonRecord, call: ToolCall) {
  const query = requireText(args, 'query');
  const summaries = await findSummaries(query, args, call);
  const max = readCount(args, 'maxResults', { fallback: 10, max: 100 });
  const openings = await call.memoryManager.titleSearch(query, { max: Number.POSITIVE_INFINITY });
  const titled = openings.map((opening) => {
    const { id, timestamp } = opening;
    return keepMarks({ title: readConversationTitle(opening), id, timestamp }, opening);
  });
  return {
    results: [...titled, ...summaries.results].slice(0, max),
    totalMatches: titled.length + summaries.totalMatches,
  };
}

async function summarizeStore(_args: JsonRecord, { memoryManager }: ToolCall) {
  const { liveEntries, typeCounts, timeRange } = await summarizeMemories(await memoryManager.getMemories());
  const { related_edge: _, ...countsOfContent } = typeCounts;
  return { totalEntries: liveEntries, typeCounts: countsOfContent, timeRange };
}
