import { readFileSync } from 'node:fs';
import type { GraphMatch } from '#shared/graph/graph-search.js';
import { cutTextStart, shortenText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** Of each group of fields the first one that matches counts. */
const FIELD_TIERS = [
  { score: 3, fields: ['userMessage', 'content', 'text'] },
  { score: 2, fields: ['question', 'title', 'description', 'notes'] },
  { score: 1, fields: ['label'] },
];

/** What may stand in JSON in another form. */
const ESCAPED = /["\\/\p{Cc}]/u;

const SHORT_LENGTH = 200;
const SNIPPET_PADDING = 50;
/** The most matches of one flow, so that a talkative one does not fill the whole result. */
const MAX_MATCHES = 10;

/** The matches in each of the graph files; none in one that cannot be read. */
export function searchGraphFiles(query: string, paths: readonly string[]): GraphMatch[][] {
  const wanted = query.toLowerCase();
  return paths.map((path) => {
    const matches: GraphMatch[] = [];
    for (const node of readNodes(path, (json) => mayHold(json, wanted))) {
      if (matches.length >= MAX_MATCHES) break;
      matches.push(...searchNode(node, wanted));
    }
    return matches;
  });
}

/** The nodes in a graph file; none where it holds no graph that can be read. */
export function readGraphNodes(path: string): JsonRecord[] {
  return readNodes(path, () => true);
}

function readNodes(path: string, isWanted: (json: string) => boolean): JsonRecord[] {
  try {
    const json = readFileSync(path, 'utf8');
    return isWanted(json) ? listOf(recordOf(JSON.parse(json)).nodes).filter(isRecord) : [];
  } catch {
    return [];
  }
}

/** Most canvases do not hold the words, and to parse them takes several times as long as to look through their texts. */
function mayHold(json: string, query: string): boolean {
  return ESCAPED.test(query) || json.includes('\\u') || json.toLowerCase().includes(query);
}

function searchNode({ id, type, data }: JsonRecord, query: string): GraphMatch[] {
  const texts = recordOf(data);
  return FIELD_TIERS.flatMap(({ score, fields }) => {
    const field = fields.find((name) => textOf(texts[name]).toLowerCase().includes(query));
    if (!field) return [];
    const text = textOf(texts[field]);
    return [
      {
        nodeId: textOf(id),
        nodeType: textOf(type) || 'unknown',
        field,
        snippet: buildSnippet(text, text.toLowerCase().indexOf(query), query.length),
        score: text.length < SHORT_LENGTH ? score + 1 : score,
      },
    ];
  });
}

function buildSnippet(text: string, matchIndex: number, queryLength: number): string {
  const before = cutTextStart(text.slice(0, matchIndex), SNIPPET_PADDING);
  const after = shortenText(text.slice(matchIndex), queryLength + SNIPPET_PADDING);
  return `${before.length < matchIndex ? '…' : ''}${before}${after}`;
}
