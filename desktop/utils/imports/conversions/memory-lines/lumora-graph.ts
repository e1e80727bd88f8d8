import { shortenText } from '../../../../../src/shared/cut-text.js';
import type { CanvasEdge, CanvasNode } from '../../../../../src/shared/graph/graph-records.js';
import { randomId } from '../../../../../src/shared/graph/random-id.js';
import type { JsonRecord } from '../../../../../src/shared/unknown-values.js';
import type { MemoryLine } from './read-lines.js';

type LumoraNode = CanvasNode<JsonRecord>;

const START_Y = 100;
const ROW_HEIGHT = 200;
const LABEL_LENGTH = 30;

/** A conversation as chats with Lumora, whoever has answered. */
export function createNodesFromMessages(messages: readonly MemoryLine[]): LumoraNode[] {
  return messages.map(({ speaker, content = '', timestamp }, index) => {
    const id = randomId(21);
    const y = START_Y + index * ROW_HEIGHT;
    const common = { id, projectId: null, isLocked: true };
    if (speaker === 'user') {
      const label = `You: ${shortenText(content, LABEL_LENGTH, '...')}`;
      const data = { ...common, userMessage: content, interactionState: 'sent', label };
      return { id, type: 'lumoraInput', position: { x: 100, y }, data };
    }
    const segments = [{ type: 'text', content, timestamp }];
    return {
      id,
      type: 'lumoraResponse',
      position: { x: 600, y },
      data: { ...common, segments, isBlocked: false },
    };
  });
}

export function createEdgesFromNodes(nodes: readonly LumoraNode[]): CanvasEdge[] {
  return nodes.slice(1).map(({ id: target }, index) => {
    const source = nodes[index]!.id;
    return { id: `edge-${source}-${target}`, source, target, type: 'default' };
  });
}
