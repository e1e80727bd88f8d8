import type { CanvasEdge, CanvasNode } from '../../../shared/graph/graph-records.js';
import {
  CHAT_INPUT_TYPES,
  CHAT_RESPONSE_TYPES,
  CONTEXT_NODE_TYPES,
  IMAGE_NODE_TYPES,
} from '../../../shared/graph/node-families.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../canvas/actions/submitters.js';
import { findChainTail } from '../canvas/graph/graph-queries.js';
import { textIn } from '../canvas/graph/node-fields.js';
import { type Choice, findUpstreamChoices } from '../canvas/nodes/chat/input/find-upstream-choices.js';
import { chainToMessages, type LinearMessage } from '../canvas/transcripts/linear-messages.js';

/** A conversation of the canvas as it is read and continued from top to bottom. */
export type Conversation = {
  messages: LinearMessage[];
  /** By the message after which the conversation went on in more than one way. */
  forks: ReadonlyMap<string, Fork>;
  /** The newest message that was sent. */
  lastInput: CanvasNode | null;
  /** What the next message follows. */
  end: CanvasNode | null;
  /** Where the next message is written; the canvas has no such node after an imported conversation. */
  openInput: CanvasNode | null;
};

/** `ways` are the nodes with which each way begins, from top to bottom on the canvas. */
export type Fork = { ways: string[]; current: number };

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

type Options = Graph & {
  /** All nodes of the conversation. */
  nodeIds: string[];
  /** A node on the branch that the user wants to read; without one it is the branch with the newest message. */
  branchId?: string;
  /** Whether something stands in the text box of an input node. */
  hasText: (node: CanvasNode) => boolean;
};

export function readConversation({ nodes, edges, nodeIds, branchId, hasText }: Options): Conversation {
  const wanted = new Set(nodeIds);
  const members = new Map(nodes.filter(({ id }) => wanted.has(id)).map((node) => [node.id, node]));
  const { previous, next } = findNeighbours(members, edges);

  const spoken = new Set([...members.values()].filter(isSpoken).map(({ id }) => id));
  const leading = reach(
    [...spoken].flatMap((id) => previous.get(id) ?? []),
    previous,
  );
  const isTalk = (id: string) => spoken.has(id) || leading.has(id);

  const end = findEnd();
  const path = end ? reach([end.id], previous) : new Set(members.keys());
  // Pictures, files and tools hang on the messages that they belong to.
  const shown = reach(path, next, (id) => !isTalk(id));
  const afterEnd = end ? reach([end.id], next) : shown;
  const openInputs = [...afterEnd]
    .map((id) => members.get(id)!)
    .filter(
      ({ id, type = '' }) => !isTalk(id) && CHAT_INPUT_TYPES.has(type) && type in SUBMITTERS_BY_NODE_TYPE,
    );

  const shownIds = nodeIds.filter((id) => shown.has(id) && isReadable(members.get(id)));
  const messages = chainToMessages(nodes, edges, shownIds);
  const lastQuestion = messages.findLast(({ role }) => role === 'user');
  return {
    messages,
    forks: end ? findForks() : new Map(),
    lastInput: members.get(lastQuestion?.id ?? '') ?? null,
    end,
    openInput: openInputs.findLast(hasText) ?? openInputs.at(-1) ?? null,
  };

  function findEnd(): CanvasNode | null {
    const ends = [...spoken].filter((id) => !leading.has(id)).map((id) => members.get(id)!);
    const branch = branchId && members.has(branchId) ? reach([branchId], next) : null;
    const onBranch = ends.filter(({ id }) => branch?.has(id));
    const candidates = onBranch.length > 0 ? onBranch : ends;
    const newest = candidates.reduce(
      (time, { data }) => (textIn(data.timestamp) > time ? data.timestamp! : time),
      '',
    );
    const ids = candidates.filter(({ data }) => textIn(data.timestamp) === newest).map(({ id }) => id);
    return findChainTail(nodes, edges, ids);
  }

  function findForks(): ReadonlyMap<string, Fork> {
    const forks = new Map<string, Fork>();
    for (const id of path) {
      const all = next.get(id) ?? [];
      if (all.length < 2) continue;
      const { type = '' } = members.get(id)!;
      // Notes and pictures may be told to several messages without being part of the conversation.
      if (CONTEXT_NODE_TYPES.has(type) || IMAGE_NODE_TYPES.has(type)) continue;
      const ways = [...new Set(all)]
        .filter(isTalk)
        .sort((a, b) => members.get(a)!.position.y - members.get(b)!.position.y);
      if (ways.every((way) => path.has(way))) continue;
      forks.set(id, { ways, current: ways.findIndex((way) => path.has(way)) });
    }
    return forks;
  }

  /** An unsent message still stands in its text box, and code that was moved to a file is back in its answer. */
  function isReadable(node: CanvasNode | undefined): boolean {
    if (!node) return false;
    if (CHAT_INPUT_TYPES.has(node.type ?? '')) return isTalk(node.id);
    return !(node.type === 'codeFile' && node.data.createdBy === 'auto-extract');
  }
}

/** The lettered options that the last answer offers, also before there is a node to choose from. */
export function findChoices({ openInput, end }: Conversation, { nodes, edges }: Graph): Choice[] {
  if (openInput) return findUpstreamChoices(openInput.id, nodes, edges);
  return end ? findUpstreamChoices('', nodes, [{ id: '', source: end.id, target: '' }, ...edges]) : [];
}

/** Answers, and messages that were sent. */
function isSpoken({ type = '', data }: CanvasNode): boolean {
  if (CHAT_RESPONSE_TYPES.has(type)) return true;
  return CHAT_INPUT_TYPES.has(type) && ['processing', 'sent'].includes(textIn(data.interactionState));
}

type Neighbours = Map<string, string[]>;

function findNeighbours(members: ReadonlyMap<string, CanvasNode>, edges: CanvasEdge[]) {
  const previous: Neighbours = new Map();
  const next: Neighbours = new Map();
  const add = (neighbours: Neighbours, id: string, other: string) => {
    const known = neighbours.get(id);
    if (known) known.push(other);
    else neighbours.set(id, [other]);
  };
  for (const { source, target } of edges) {
    if (!members.has(source) || !members.has(target)) continue;
    add(previous, target, source);
    add(next, source, target);
  }
  return { previous, next };
}

/** The given nodes, and all that can be reached from them over nodes that may be entered. */
function reach(
  from: Iterable<string>,
  neighbours: Neighbours,
  mayEnter: (id: string) => boolean = () => true,
): Set<string> {
  // A set hands out what is added to it while it is walked through.
  const found = new Set(from);
  for (const id of found) {
    for (const other of neighbours.get(id) ?? []) if (mayEnter(other)) found.add(other);
  }
  return found;
}
