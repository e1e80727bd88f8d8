import type { CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { ConversationChain } from '../canvas/transcripts/conversation-chains.js';
import type { Fork } from './conversation.js';

/**
 * A first question that was asked again, or in other words, is a conversation of its own on the canvas. To its reader it is
 * a branch: the list has one of them, which is the open one, and a fork leads to the others.
 */
export function groupBeginnings(
  chains: ConversationChain[],
  nodes: CanvasNode[],
  openId: string | undefined,
): { listed: ConversationChain[]; beginning?: Fork } {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const groupOf = ({ id }: ConversationChain) => textOf(byId.get(id)?.data.branchOf) || id;
  const shown = new Map<string, ConversationChain>();
  for (const chain of chains) {
    const group = groupOf(chain);
    if (!shown.has(group) || chain.id === openId) shown.set(group, chain);
  }
  const listed = chains.filter((chain) => shown.get(groupOf(chain)) === chain);

  const open = chains.find(({ id }) => id === openId);
  const siblings = new Set(
    chains.filter((chain) => open && groupOf(chain) === groupOf(open)).map(({ id }) => id),
  );
  if (siblings.size < 2) return { listed };
  const ways = nodes.map(({ id }) => id).filter((id) => siblings.has(id));
  return { listed, beginning: { ways, current: ways.indexOf(openId!) } };
}
