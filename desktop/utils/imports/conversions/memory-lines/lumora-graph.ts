/*
 * Turns the messages of one conversation into locked canvas nodes, then links those nodes into a
 * single chain. The nodes must be made first, since the edges are built from their ids, and both
 * keep the order of the messages.
 */
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { nameAuthor, readActor } from '#shared/graph/message-author.js';
import { createTalkColumn, UNDRAWN_HEIGHT } from '#shared/graph/talk-column.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { randomId } from '#shared/values/random-id.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { MemoryLine } from './read-lines.js';

type LumoraNode = CanvasNode<JsonRecord>;

const LABEL_LENGTH = 30;

/** A conversation as chats with Lumora, whoever has answered. */
export function createNodesFromMessages(messages: readonly MemoryLine[]): LumoraNode[] {
  const takePlace = createTalkColumn(100);
  return messages.map(({ speaker, actor, content = '', timestamp }) => {
    const id = randomId(21);
    const common = { id, projectId: null, isLocked: true };
    // Whatever else the speaker is, "unknown" included, becomes an answer.
    if (speaker === 'user') {
      const source = readActor(actor);
      const author = nameAuthor(source);
      const label = `${author ?? 'You'}: ${shortenText(content, LABEL_LENGTH, '...')}`;
      const data = {
        ...{ ...common, userMessage: content, interactionState: 'sent', label },
        ...(author && { source }),
      };
      return { id, type: 'lumoraInput', position: takePlace(UNDRAWN_HEIGHT.question), data };
    }
    const segments = [{ type: 'text', content, timestamp }];
    return {
      id,
      type: 'lumoraResponse',
      position: takePlace(UNDRAWN_HEIGHT.answer),
      data: { ...common, segments, isBlocked: false },
    };
  });
}

export function createEdgesFromNodes(nodes: readonly LumoraNode[]): CanvasEdge[] {
  // The slice drops the first node, so `index` already points at the one before the target: nodes
  // a, b and c give the edges a to b and b to c, while an empty list or a single node gives none.
  return nodes.slice(1).map(({ id: target }, index) => {
    const source = nodes[index]!.id;
    return { id: `edge-${source}-${target}`, source, target, type: 'default' };
  });
}
