import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import {
  CHAT_INPUT_TYPES,
  CHAT_RESPONSE_TYPES,
  CONTEXT_NODE_TYPES,
  IMAGE_NODE_TYPES,
  QUESTION_TYPES,
} from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../canvas/actions/submitters.js';
import { findChainTail } from '../canvas/graph/graph-queries.js';
import { findNeighbours, reach } from '../canvas/graph/neighbours.js';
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

/** `ways` are the nodes with which each way begins, in the order in which one reads them on the canvas. */
export type Fork = { ways: string[]; current: number };

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

type Options = Graph & {
  /** All nodes of the conversation. */
  nodeIds: string[];
  /** A node on the branch that the user wants to read or write on; without one it is the branch with the newest message. */
  branchId?: string;
  /** Whether something stands in the text box of an input node. */
  hasText: (node: CanvasNode) => boolean;
};

export function readConversation({ nodes, edges, nodeIds, branchId, hasText }: Options): Conversation {
  const wanted = new Set(nodeIds);
  const members = new Map(nodes.filter(({ id }) => wanted.has(id)).map((node) => [node.id, node]));
  const { previous, next } = findNeighbours(
    edges.filter(({ source, target }) => members.has(source) && members.has(target)),
  );

  const spoken = new Set([...members.values()].filter(isSpoken).map(({ id }) => id));
  const leading = reach(
    [...spoken].flatMap((id) => previous.get(id) ?? []),
    previous,
  );
  const isTalk = (id: string) => spoken.has(id) || leading.has(id);

  const branch = members.get(branchId ?? '');
  /** A message that is still being written, on a branch of its own. */
  const draft = branch && isUnsent(branch) ? branch : null;
  const end = draft ? findSpokenBefore(draft) : findEnd();
  const start = end ?? draft;
  const path = start ? reach([start.id], previous) : new Set(members.keys());
  // Pictures, files and tools hang on the messages that they belong to.
  const shown = reach(path, next, (id) => !isTalk(id));
  const afterEnd = end ? reach([end.id], next) : shown;
  const openInputs = [...afterEnd].map((id) => members.get(id)!).filter(isUnsent);

  const shownIds = nodeIds.filter((id) => shown.has(id) && isReadable(members.get(id)));
  const messages = chainToMessages(nodes, edges, shownIds);
  const lastQuestion = messages.findLast(({ role }) => role === 'user');
  return {
    messages,
    forks: end ? findForks() : new Map(),
    lastInput: members.get(lastQuestion?.id ?? '') ?? null,
    end,
    // The first has come with the answer, and is for its model; others were added on the canvas.
    openInput: draft ?? openInputs.findLast(hasText) ?? openInputs[0] ?? null,
  };

  function isUnsent({ id, type = '' }: CanvasNode): boolean {
    return !isTalk(id) && CHAT_INPUT_TYPES.has(type) && type in SUBMITTERS_BY_NODE_TYPE;
  }

  function findSpokenBefore({ id }: CanvasNode): CanvasNode | null {
    const nearest = [...reach([id], previous)].find((other) => spoken.has(other));
    return members.get(nearest ?? '') ?? null;
  }

  function findEnd(): CanvasNode | null {
    const last = [...spoken].filter((id) => !leading.has(id));
    // In a circle, each message leads to others.
    const ends = (last.length > 0 ? last : [...spoken]).map((id) => members.get(id)!);
    const afterBranch = reach(branch ? [branch.id] : [], next);
    const onBranch = ends.filter(({ id }) => afterBranch.has(id));
    const candidates = onBranch.length > 0 ? onBranch : ends;
    const newest = candidates.reduce(
      (time, { data }) => (textOf(data.timestamp) > time ? data.timestamp! : time),
      '',
    );
    const ids = candidates.filter(({ data }) => textOf(data.timestamp) === newest).map(({ id }) => id);
    return findChainTail(nodes, edges, ids);
  }

  function findForks(): ReadonlyMap<string, Fork> {
    const forks = new Map<string, Fork>();
    const isShown = (id: string) => path.has(id) || id === draft?.id;
    const isWritten = (id: string) => isUnsent(members.get(id)!) && hasText(members.get(id)!);
    for (const id of path) {
      const all = next.get(id) ?? [];
      if (all.length < 2) continue;
      const { type = '' } = members.get(id)!;
      // Notes and pictures may be told to several messages without being part of the conversation.
      if (CONTEXT_NODE_TYPES.has(type) || IMAGE_NODE_TYPES.has(type)) continue;
      // What was written on a branch and not sent can be found again; after the last message it stands in the text box.
      const isEnd = id === end?.id && !draft;
      const ways = [...new Set(all)]
        .filter((way) => isTalk(way) || isShown(way) || (!isEnd && isWritten(way)))
        .sort((a, b) => byPlace(members.get(a)!, members.get(b)!));
      if (ways.every(isShown)) continue;
      forks.set(id, { ways, current: ways.findIndex(isShown) });
    }
    return forks;
  }

  /** An unsent message still stands in its text box, and code that was moved to a file is back in its answer. */
  function isReadable(node: CanvasNode | undefined): boolean {
    if (!node) return false;
    if (QUESTION_TYPES.has(node.type ?? '')) return isTalk(node.id);
    return !(node.type === 'codeFile' && node.data.createdBy === 'auto-extract');
  }
}

/** The lettered options that the last answer offers, also before there is a node to choose from. */
export function findChoices({ openInput, end }: Conversation, { nodes, edges }: Graph): Choice[] {
  if (openInput) return findUpstreamChoices(openInput.id, nodes, edges);
  return end ? findUpstreamChoices('', nodes, [{ id: '', source: end.id, target: '' }, ...edges]) : [];
}

function byPlace({ position: a }: CanvasNode, { position: b }: CanvasNode): number {
  return a.y - b.y || a.x - b.x;
}

/** Answers, and messages that were sent. */
function isSpoken({ type = '', data }: CanvasNode): boolean {
  if (CHAT_RESPONSE_TYPES.has(type)) return true;
  return QUESTION_TYPES.has(type) && ['processing', 'sent'].includes(textOf(data.interactionState));
}
