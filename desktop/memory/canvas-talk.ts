import { findTurns } from '#shared/graph/find-turns.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES, TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { readNow } from '#store/graphs/graph-search.js';

/** Which chats there are on a canvas, each under the id of one of its nodes. */
export type CanvasTalk = {
  /** The chat to which each turn belongs. Null for a canvas with a single chat. */
  turns: [turn: string, chat: string][] | null;
  /** Those that the user gave to chats. */
  names: [chat: string, name: string][];
};

/** As far as one knows of a canvas that cannot be read. */
export const SINGLE_CHAT: CanvasTalk = { turns: null, names: [] };

/** The chats in each of the files; a damaged one counts as a single chat. Null for one that cannot be read now. */
export function readCanvasTalk(paths: readonly string[]): (CanvasTalk | null)[] {
  return paths.map((path) => {
    const json = readNow(path);
    if (json === null) return null;
    try {
      return sortTalk(JSON.parse(json));
    } catch {
      return SINGLE_CHAT;
    }
  });
}

/** Where the user has begun several chats, all that was said in each, by the ids of its turns. */
function sortTalk(graph: unknown): CanvasTalk {
  const chatOf = joinNodes(graph);
  const nodes = listOf(recordOf(graph).nodes).map(recordOf);
  const names = new Map<string, string>();
  const asked = new Set<string>();
  for (const { id, type, data } of nodes) {
    const name = textOf(recordOf(data).chatName);
    if (name) names.set(chatOf(textOf(id)), name);
    if (QUESTION_TYPES.has(textOf(type))) asked.add(chatOf(textOf(id)));
  }
  if (asked.size < 2) return { turns: null, names: [...names] };
  const turns = [...findTurns(graph)].map(([id, { question, answers }]): [string, string] => {
    return [id, chatOf(question ?? answers[0]!)];
  });
  const isSingle = new Set(turns.map(([, chat]) => chat)).size < 2;
  return { turns: isSingle ? null : turns, names: [...names] };
}

/** Answers for each node one that stands for its whole chat. Branches of a first question have no edge between them. */
function joinNodes(graph: unknown): (nodeId: string) => string {
  const { nodes, edges } = recordOf(graph);
  const parents = new Map<string, string>();
  const find = (id: string): string => {
    let first = id;
    for (let next = parents.get(id); next !== undefined; next = parents.get(next)) first = next;
    // The next way is short.
    if (first !== id) parents.set(id, first);
    return first;
  };
  const join = (one: string, other: string) => {
    const [first, second] = [find(one), find(other)];
    if (first !== second) parents.set(second, first);
  };
  const talking = new Set<string>();
  const turns = new Map<string, string>();
  for (const { id, type, data } of listOf(nodes).map(recordOf)) {
    const name = textOf(type);
    turns.set(textOf(id), textOf(recordOf(data).turnId));
    const isTalk = [QUESTION_TYPES, CHAT_RESPONSE_TYPES, TOOL_NODE_TYPES].some((types) => types.has(name));
    if (!isTalk) continue;
    talking.add(textOf(id));
    const branchOf = textOf(recordOf(data).branchOf);
    if (branchOf) join(branchOf, textOf(id));
  }
  for (const edge of listOf(edges).map(recordOf)) {
    const [source, target] = [textOf(edge.source), textOf(edge.target)];
    const isTalk = talking.has(source) && talking.has(target);
    // What a tool has brought, such as a drawing, stands between what was said. As an attachment it joins no chats.
    const turn = turns.get(target);
    const isBrought = Boolean(turn) && (!talking.has(target) || turn === turns.get(source));
    if (isTalk || isBrought) join(source, target);
  }
  return find;
}
