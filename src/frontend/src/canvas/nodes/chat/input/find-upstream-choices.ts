import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';

export type Choice = { letter: string; label: string };

/** White letters on black discs and squares. */
const SIGNS = [0x1f150, 0x1f170].flatMap((first) =>
  Array.from({ length: 26 }, (_, index) => String.fromCodePoint(first + index)),
);

const OFFERS_CHOICES = new RegExp(`[A-Z]\\)\\s|${SIGNS.join('|')}`);

const CHOICE_LINES = [
  /^[*\s]*(?<letter>[a-z])\)[*\s]*(?<rest>.*)$/i,
  new RegExp(`^(?<letter>${SIGNS.join('|')})(?<rest>.*)$`),
  /^[*\s]*(?<letter>[a-z])\.[*\s]*(?<rest>.*)$/i,
];

/** What a choice is sent as. */
export function toChoiceMessage({ letter, label }: Choice): string {
  return `I choose ${letter}) ${label}`;
}

const CHOICE_MESSAGE = /^I choose [A-Z]\) /;

/** Whether the node goes on with a conversation. */
export function isChatLinked(nodeId: string, nodes: CanvasNode[], edges: CanvasEdge[]): boolean {
  const sources = new Set(edges.filter(({ target }) => target === nodeId).map(({ source }) => source));
  return nodes.some(({ id, type = '' }) => sources.has(id) && Object.hasOwn(NODE_TYPE_PROVIDER, type));
}

/** The lettered options that the nearest answer before a node offers. */
export function findUpstreamChoices(nodeId: string, nodes: CanvasNode[], edges: CanvasEdge[]): Choice[] {
  const text = findChoiceText(nodeId, nodes, edges);
  return text.split('\n').flatMap((line) => readChoice(line.trim()) ?? []);
}

function findChoiceText(nodeId: string, nodes: CanvasNode[], edges: CanvasEdge[]): string {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  // Of several edges to a node the first one counts.
  const sourceOf = new Map(edges.toReversed().map(({ source, target }) => [target, source]));
  const visited = new Set<string>();
  let current: string | undefined = nodeId;
  while (current !== undefined && !visited.has(current)) {
    visited.add(current);
    const source = byId.get(sourceOf.get(current) ?? '');
    const content = source?.data.content;
    if (typeof content === 'string' && OFFERS_CHOICES.test(content)) return content;
    // Whatever was offered before this has been answered. After any other message the options still stand.
    if (CHOICE_MESSAGE.test(textOf(source?.data.userMessage))) return '';
    current = source?.id;
  }
  return '';
}

function readChoice(line: string): Choice | null {
  for (const form of CHOICE_LINES) {
    const { letter = '', rest = '' } = form.exec(line)?.groups ?? {};
    if (!letter) continue;
    const label = cleanLabel(rest);
    const sign = SIGNS.indexOf(letter);
    return label
      ? { letter: sign < 0 ? letter.toUpperCase() : String.fromCharCode(65 + (sign % 26)), label }
      : null;
  }
  return null;
}

/** Only what names the option: no emphasis, no leading signs, no explanation after a dash. */
function cleanLabel(text: string): string {
  return text
    .replaceAll('**', '')
    .split(/[-—]/, 1)[0]!
    .trim()
    .replace(/^[^\p{L}\p{N}_\s]+\s*/u, '')
    .trim();
}
