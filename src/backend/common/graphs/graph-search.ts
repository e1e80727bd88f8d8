import { readFileSync } from 'node:fs';
import { withoutFileMark } from '#base/files/parse-json.js';
import type { GraphMatch } from '#shared/graph/graph-search.js';
import { cutTextStart, shortenText } from '#shared/texts/cut-text.js';
import { foldedPattern } from '#shared/texts/folded-pattern.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** Of each group of fields the first one that matches counts. */
const FIELD_TIERS = [
  { score: 3, fields: ['userMessage', 'content', 'text'] },
  { score: 2, fields: ['question', 'title', 'description', 'notes'] },
  { score: 1, fields: ['label'] },
];

/** What may stand in JSON in another form. */
const ESCAPED = /["“”„‟\\/\p{Cc}]/u;

const SHORT_LENGTH = 200;
const SNIPPET_PADDING = 50;
/** The most matches of one flow, so that a talkative one does not fill the whole result. */
const MAX_MATCHES = 10;

/** The matches in each of the graph files; none in one that cannot be read. */
export function searchGraphFiles(query: string, paths: readonly string[]): GraphMatch[][] {
  const pattern = foldedPattern(query);
  const wanted = new RegExp(pattern, 'i');
  // Between two words, a line may end.
  const wantedInJson = new RegExp(pattern.replaceAll('\\s+', '(?:\\s|\\\\[nrt])+'), 'i');
  // Most canvases do not hold the words, and to parse them takes several times as long as to look through their texts.
  const mayHold = (json: string) => ESCAPED.test(query) || json.includes('\\u') || wantedInJson.test(json);
  return paths.map((path) => {
    const matches: GraphMatch[] = [];
    for (const node of readWantedNodes(path, mayHold) ?? []) {
      if (matches.length >= MAX_MATCHES) break;
      matches.push(...searchNode(node, wanted));
    }
    return matches;
  });
}

/** The nodes in a graph file; none where it holds no graph, and null where it cannot be read now. */
export function readGraphNodes(path: string): JsonRecord[] | null {
  return readWantedNodes(path, () => true);
}

/** The same, but none where its text is not wanted: to look through it takes less time than to parse it. */
export function readWantedNodes(path: string, isWanted: (json: string) => boolean): JsonRecord[] | null {
  const json = readNow(path);
  if (json === null) return null;
  try {
    return isWanted(json) ? listOf(recordOf(JSON.parse(json)).nodes).filter(isRecord) : [];
  } catch {
    return [];
  }
}

/** Null for a file that cannot be read: another program holds it, or it lies in a cloud that is out of reach. */
export function readNow(path: string): string | null {
  try {
    return withoutFileMark(readFileSync(path, 'utf8'));
  } catch {
    return null;
  }
}

function searchNode({ id, type, data }: JsonRecord, wanted: RegExp): GraphMatch[] {
  const texts = recordOf(data);
  return FIELD_TIERS.flatMap(({ score, fields }) => {
    const field = fields.find((name) => wanted.test(textOf(texts[name])));
    if (!field) return [];
    const text = textOf(texts[field]);
    const { index, 0: found } = wanted.exec(text)!;
    return [
      {
        nodeId: textOf(id),
        nodeType: textOf(type) || 'unknown',
        field,
        snippet: buildSnippet(text, index, found.length),
        score: text.length < SHORT_LENGTH ? score + 1 : score,
      },
    ];
  });
}

function buildSnippet(text: string, matchIndex: number, matchLength: number): string {
  const before = cutTextStart(text.slice(0, matchIndex), SNIPPET_PADDING);
  const after = shortenText(text.slice(matchIndex), matchLength + SNIPPET_PADDING);
  return `${before.length < matchIndex ? '…' : ''}${before}${after}`;
}
