/*
 * Describes the built-in tools as a flat list of names, descriptions, JSON schemas and sources.
 * The tools are written as two groups of sketches, which listTools fills out and stamps with the
 * source of their group. Small helpers build the schema of each argument, and a spread adds what a
 * helper has no parameter for, such as a minimum. Nothing here runs a tool or checks an argument,
 * so a default or range changed here alters only what the list says.
 */
import type { JsonRecord } from '#shared/values/unknown-values.js';

/**
 * Both `properties` and `required` are present even for a tool that takes no arguments, so a
 * reader can go through them without checking. The entry of memory-info has {} and [] there.
 */
type ListedTool = {
  name: string;
  description: string;
  inputSchema: { type: 'object'; properties: Record<string, JsonRecord>; required: string[] };
  source: string;
};

/** For the user to read. What models are offered stands in the catalogue of tools. */
export const BUILT_IN_SERVER_TOOLS: ListedTool[] = [
  ...listTools('memory-search-mcp-server', {
    'memory-search': {
      description:
        'Enhanced exact string search with intelligent feedback. For document content, use get-document-chunks instead.',
      required: ['query'],
      properties: {
        query: text('Search query using exact string matching'),
        maxResults: number('Maximum number of results to return (1-100)', 10),
        typeFilter: text('Optional filter to match memory type (e.g., journal_entry, milestone)'),
        tags: texts('Optional array of tags to filter results by'),
      },
    },
    'quotes-composer': {
      description:
        "Collect verbatim lines from memory-search results and return with citations. Use to build essays from user's own words.",
      required: ['query'],
      properties: {
        query: text('Search query for pulling quotes'),
        maxResults: number('Maximum entries to scan (1-50)', 15),
        maxLines: number('Maximum quote lines to return (1-200)', 40),
        minLen: number('Minimum line length (10-400)', 30),
        maxLen: number('Maximum line length (40-2000)', 220),
        includeAssistant: flag('Whether to include assistant-authored lines', false),
        includeTypes: texts('Restrict to these memory types (default: chats and imported conversations)'),
        includeTags: texts('Require at least one of these tags (default speaker:user)'),
        excludeTags: texts('Exclude any entries with these tags'),
        minTimestamp: number('Discard entries older than this epoch ms'),
        excludeConversations: texts('Exclude memories whose conversation:<name> tag matches'),
        perConversationCap: number('Limit quotes per conversation (1-20)', 3),
      },
    },
    'memory-info': { description: 'Get information about the memory archive' },
    'list-ingested-documents': {
      description:
        'Lists all ingested documents with their rich metadata, user summaries, and AI literary analysis from the layered document system.',
      properties: {
        maxResults: number('Maximum number of documents to list (1-100)', 20),
        documentType: text('Optional filter by document type (e.g., short_story, essay, notes)'),
        contentNature: text('Optional filter by content nature (e.g., fictional, factual, personal)'),
      },
    },
    'get-document-chunks': {
      description:
        'Retrieves structured content for a specific ingested document: user summary, AI literary analysis, and complete document text from the layered system.',
      required: ['sourceName'],
      properties: {
        sourceName: text('The exact source name of the document (e.g., MyStory.md)'),
        includeFullText: flag('Whether to include the complete document text', true),
        contentQuery: text('Optional keyword to search within the document content'),
      },
    },
    'get-specific-chunk-content': {
      description:
        'Retrieves a specific section from a layered document: user-summary, ai-analysis, or full-text. Use this for focused access to document parts.',
      required: ['sourceName'],
      properties: {
        sourceName: text('The exact source name of the document (e.g., MyStory.md)'),
        section: {
          ...oneOf('user-summary', 'ai-analysis', 'full-text', 'metadata'),
          description: 'Which section to retrieve',
          default: 'full-text',
        },
      },
    },
  }),
  ...listTools('built-in-hardcoded', {
    'keystone-propose': {
      description: 'Propose a new Keystone memory (pending approval). Alias: keystone.propose',
      required: ['content'],
      properties: {
        content: text(),
        category: oneOf('identity', 'preference', 'rule', 'glossary', 'objective', 'constraint'),
        scope: oneOf('global', 'project'),
        projectId: text(),
        confidence: { ...number(), minimum: 0, maximum: 1 },
        ttlDays: { ...number(), minimum: 0 },
      },
    },
    'keystone-list': {
      description: 'List Keystone memories (approved by default). Alias: keystone.list',
      properties: {
        status: oneOf('approved', 'pending'),
        scope: oneOf('global', 'project'),
        category: text(),
        projectId: text(),
      },
    },
    'keystone-approve': {
      description:
        'Approve and persist a Keystone memory (optionally editing content). Alias: keystone.approve',
      required: ['id'],
      properties: {
        id: text(),
        content: text(),
        category: text(),
        scope: oneOf('global', 'project'),
        projectId: text(),
      },
    },
    'web-search': {
      description: 'Search the live web (Tavily with key; fallback providers without key).',
      required: ['query'],
      properties: {
        query: text(),
        maxResults: number(undefined, 5),
        freshnessDays: number(undefined, 30),
        site: text(),
        provider: oneOf('auto', 'tavily', 'fallback'),
      },
    },
    'topic-propose': {
      description: 'Propose a Topic theme (appears in Lumora Inbox > Topic themes).',
      required: ['label'],
      properties: {
        label: text(),
        evidence: { type: 'array', items: { type: 'object' } },
        score: number(),
      },
    },
    'topic-propose-bulk': {
      description: 'Bulk propose Topic themes.',
      required: ['items'],
      properties: { items: texts() },
    },
  }),
];

/**
 * How a tool is written down in the list above. Its name is the key it stands under and its source
 * is given once for the group, so neither appears here. An omitted member means none:
 * list-ingested-documents has properties but requires nothing, and memory-info has only its
 * description.
 */
type ToolSketch = { description: string; required?: string[]; properties?: Record<string, JsonRecord> };

/**
 * The list above calls this and the helpers below while the module loads. That works because
 * function declarations are hoisted; turned into constants holding arrow functions, they would
 * throw a ReferenceError at that point.
 */
function listTools(source: string, tools: Record<string, ToolSketch>): ListedTool[] {
  // Object.entries keeps the order in which such names are written, so the tools are listed as
  // they stand above. A name can occur once within a group, since it is a key, but the two groups
  // are not compared with each other.
  return Object.entries(tools).map(([name, { description, required = [], properties = {} }]) => ({
    name,
    description,
    inputSchema: { type: 'object', properties, required },
    source,
  }));
}

// Members without a value are left out of the answer.

function text(description?: string) {
  // Called without a description, this still returns the key with the value undefined, and
  // JSON.stringify drops it: `text()` goes out as {"type":"string"}.
  return { type: 'string', description };
}

/**
 * Takes no limits. A range such as 1-100 is told in the description only, while `confidence` and
 * `ttlDays` spread the result and add a real minimum or maximum. With only a default,
 * `number(undefined, 5)` goes out as {"type":"number","default":5}.
 */
function number(description?: string, byDefault?: number) {
  return { type: 'number', description, default: byDefault };
}

/**
 * Both parameters are required, so each flag says what happens when it is not given. A default of
 * false is a value and stays in the JSON, unlike undefined.
 */
function flag(description: string, byDefault: boolean) {
  return { type: 'boolean', description, default: byDefault };
}

/**
 * The entries are fixed to strings. A list of anything else has to spell out its schema, as
 * `evidence` does for objects.
 */
function texts(description?: string) {
  return { type: 'array', items: { type: 'string' }, description };
}

/**
 * Each argument is a permitted value, which leaves no room for a description or a default. The
 * `section` argument shows how to add them: spread the result, then set both beside it.
 */
function oneOf(...values: string[]) {
  return { type: 'string', enum: values };
}
