import { type JsonRecord, ownValue } from '#shared/values/unknown-values.js';

type PseudoCall = { name: string; args: JsonRecord };

const NAME = '([A-Za-z0-9_.-]+)';

/** Each form is looked for in the whole text, one after the other. */
const CALL_FORMS = [
  new RegExp(`call:${NAME}\\(([^)]{0,1000})\\)`, 'g'),
  new RegExp(`functionCall\\s*:\\s*${NAME}\\(([^)]{0,1000})\\)`, 'g'),
];
const BRACES_FORM = new RegExp(`call:${NAME}\\{([^}]{0,1000})\\}`, 'g');

/** Begins only where a name begins: a search from inside a long one takes for ever. */
const ARGUMENT = /(?<![A-Za-z0-9_-])([A-Za-z0-9_-]+)\s*=\s*(?:'([^']*)'|(true|false|\d+(?:\.\d+)?))/;
const NUMBER = /^\d+(?:\.\d+)?$/;

/** What the model calls tools when it only writes about them. */
const ALIASES: Record<string, string> = {
  long_term_memory_search: 'memory-search',
  memory_search: 'memory-search',
  'memory.search': 'memory-search',
  search_memory: 'memory-search',
  conversation_search: 'conversation-search',
  conversation_summaries: 'conversation-summaries',
  memory_info: 'memory-info',
  project_list: 'project-list',
  list_documents: 'list-ingested-documents',
  get_document_chunks: 'get-document-chunks',
  get_specific_chunk_content: 'get-specific-chunk-content',
};

/** Finds the calls that a model wrote into its text in place of making them. */
export function parsePseudoCalls(text: string): PseudoCall[] {
  const matches = [
    ...CALL_FORMS.flatMap((form) => [...text.matchAll(form)]),
    // Here the arguments come as JSON at times, with double quotes.
    ...text.replace(/\\?"/g, "'").matchAll(BRACES_FORM),
  ];
  return matches.map(([, name = '', args = '']) => ({
    name: ownValue(ALIASES, name.toLowerCase()) ?? name,
    args: parseArguments(args),
  }));
}

function parseArguments(text: string): JsonRecord {
  const pairs = text.split(/,\s*/).flatMap((piece) => {
    const [, key, quoted, bare] = ARGUMENT.exec(piece) ?? [];
    return key ? [[key, parseValue(quoted ?? bare ?? '')]] : [];
  });
  return Object.fromEntries(pairs);
}

function parseValue(text: string): unknown {
  if (text === 'true' || text === 'false') return text === 'true';
  return NUMBER.test(text) ? Number(text) : text;
}
