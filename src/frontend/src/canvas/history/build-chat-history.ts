import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { isFileGone } from '../files/file-status.js';
import { findMovedCode, withCurrentCode } from '../results/current-code.js';
import { authorLine, findAuthor } from '../streams/message-author.js';
import { buildAttachmentMessages } from './attachments.js';
import { collectConnectedNodes } from './connected-nodes.js';
import { buildContextMessages, isContextNode } from './context-messages.js';
import { updateFiles } from './current-files.js';
import { updateProfiles } from './current-profile.js';
import type { HistoryOptions } from './history-options.js';
import { formatTimePrefix, nodeTimePrefix } from './message-time.js';
import { orderTurns, sortByPosition } from './order-turns.js';
import { coalesceAlternation, type ProviderMessage, userMessage } from './provider-message.js';
import { buildTurnMessages } from './turn-messages.js';

/**
 * Turns everything that leads to an input node into the messages for a model, the new one last. `inputNode` is the node
 * as it was before the message was put on it: with that, the message would go out twice.
 */
export async function buildChatHistory(
  canvas: CanvasOps,
  inputNode: CanvasNode,
  message: string,
  options: HistoryOptions = {},
): Promise<ProviderMessage[]> {
  const toldIds = readConnected()
    .filter(isTold)
    .map(({ id }) => id);
  const codeIds = findMovedCode(canvas, toldIds)
    .filter(isTold)
    .map(({ id }) => id);
  await Promise.all([
    updateProfiles(canvas, toldIds),
    updateFiles(canvas, [...new Set([...toldIds, ...codeIds])]),
  ]);
  const connected = readConnected();
  const edges = canvas.getEdges();

  const live = sortByPosition(connected.filter((node) => isTold(node) && !isFileGone(node.data)));
  const turns = orderTurns({
    turns: live.filter((node) => !isContextNode(node) && !isSameMessage(node)),
    connected,
    edges,
    inputNodeId: inputNode.id,
  });
  const turnOptions = { ...options, isForRoundtable: inputNode.type === 'enhancedLumoraInput' };
  const messages = [
    ...(await buildAttachmentMessages(canvas, live, options)),
    ...(await buildContextMessages(live.filter(isContextNode), options)),
    ...turns.flatMap((turn) => buildTurnMessages(withCurrentCode(canvas, turn), turnOptions)),
    userMessage(
      `${timePrefix(canvas.getNode(inputNode.id), message)}${authorLine(findAuthor(inputNode, message))}${message}`,
    ),
  ];
  const history = coalesceAlternation(messages);
  console.log(
    `[NodeCanvas] 🔍 buildChatHistory complete: ${messages.length} messages → ${history.length} after alternation coalesce (current message included)`,
  );
  return history;

  function readConnected(): CanvasNode[] {
    const nodes = canvas.getNodes().map((node) => (node.id === inputNode.id ? inputNode : node));
    return collectConnectedNodes({ ...canvas, getNodes: () => nodes }, inputNode.id);
  }

  /** A retry sends again what its node holds already. */
  function isSameMessage({ id, data }: CanvasNode): boolean {
    return id === inputNode.id && data.userMessage === message;
  }
}

function isTold({ data }: CanvasNode): boolean {
  return !data.bypassed;
}

/** As every later request will tell it, from the node: what is repeated to the letter costs a fraction. */
function timePrefix(node: CanvasNode | undefined, message: string): string {
  const isSent = node?.data.userMessage === message;
  return (isSent && nodeTimePrefix(node)) || `[${formatTimePrefix(new Date().toISOString())}] `;
}
