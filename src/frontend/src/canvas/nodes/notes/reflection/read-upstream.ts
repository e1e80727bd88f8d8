import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { listOf, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import { collectConnectedNodes, findSources } from '../../../history/connected-nodes.js';
import { CLOUD_PROVIDER_OF } from '../../kit/provider-needs.js';

export type Upstream = {
  text: string;
  /** Whose models wrote it: a provider, "local", "lumora" or "unknown". */
  genus: string;
};

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

const BREAK = '\n\n---\n\n';
const ANSWERS_HEADING = '\n\n--- Roundtable Individual Responses ---\n\n';

/** All that was written on the way to a node, the oldest first, and by whom. */
export function readUpstream(nodeId: string, { nodes, edges }: Graph): Upstream {
  const connected = collectConnectedNodes({ getNodes: () => nodes, getEdges: () => edges }, nodeId);
  const byId = new Map(connected.map((node) => [node.id, node]));
  const sources = findSources(edges);
  const sourcesOf = (id: string) => (sources.get(id) ?? []).flatMap((source) => byId.get(source) ?? []);
  return { text: gatherText(nodeId, sourcesOf), genus: findGenus(nodeId, sourcesOf) };
}

type SourcesOf = (nodeId: string) => CanvasNode[];

function gatherText(nodeId: string, sourcesOf: SourcesOf): string {
  const pieces: string[] = [];
  const walked = new Set<string>();
  function walk(id: string): void {
    if (walked.has(id)) return;
    walked.add(id);
    for (const source of sourcesOf(id)) {
      walk(source.id);
      const text = readText(source);
      if (text) pieces.push(`[${source.type || 'node'}] ${text}`);
    }
  }
  walk(nodeId);
  return pieces.join(BREAK);
}

/** What was bypassed has been condensed into a memo, or the user wants no model to see it. */
function readText({ type = '', data }: CanvasNode): string {
  // An identity block is a profile of an early version.
  if (data.bypassed || findNodeKind(type)?.isAboutUser || type === 'identityBlock') return '';
  const content = restoreCode(textOf(data.content), data);
  const texts = [content, data.markdownContent, data.text, data.microRendering, data.toolResult];
  const text = texts.map((value) => textOf(value).trim()).find(Boolean) ?? '';
  const answers = listOf(data.roundtableResults)
    .map(recordOf)
    .map(({ model, text, response }) => ({ model, answer: (textOf(text) || textOf(response)).trim() }))
    .filter(({ answer }) => answer)
    .map(({ model, answer }) => `[${textOf(model) || 'unknown model'}]: ${answer}`)
    .join('\n\n');
  return [text, answers].filter(Boolean).join(ANSWERS_HEADING);
}

/** The nearest node that belongs to a model tells. */
function findGenus(nodeId: string, sourcesOf: SourcesOf): string {
  const waiting = [nodeId];
  // A set goes on with what is added to it meanwhile, and takes nothing twice.
  const queue = new Set(waiting);
  for (const id of queue) {
    for (const source of sourcesOf(id)) {
      const provider = ownValue(NODE_TYPE_PROVIDER, source.type ?? '');
      if (provider) return ownValue(CLOUD_PROVIDER_OF, provider) ?? provider;
      queue.add(source.id);
    }
  }
  return 'unknown';
}
