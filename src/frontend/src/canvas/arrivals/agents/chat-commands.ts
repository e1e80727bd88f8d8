import type { CanvasNode } from '#shared/graph/graph-records.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import { giveMessage } from '../../actions/branches.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../../actions/submitters.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { readTextBox } from '../../graph/kept-drafts.js';
import { findNeighbours, reach } from '../../graph/neighbours.js';
import { AGENT, findAuthor } from '../../streams/message-author.js';
import { sendRoundtable } from '../send-roundtable.js';
import { requireNode } from './command-params.js';
import type { CommandHandlers } from './run-command.js';

const ROUNDTABLE = 'enhancedLumoraInput';

/** How agents talk with the models on the canvas. */
export function createChatCommands(canvas: CanvasOps, actions: ChatActions): CommandHandlers {
  /** Agents go on to ask for answers by the node that they have sent to, also where the message got one of its own. */
  const sentFrom = new Map<string, string>();

  return {
    /** The answer arrives on the canvas: `find-response-node` tells where. */
    'submit-chat'({ nodeId, message: given }) {
      const node = requireNode(canvas, nodeId);
      const { id, type = '' } = node;
      const submitter = ownValue(SUBMITTERS_BY_NODE_TYPE, type);
      if (!submitter && type !== ROUNDTABLE) {
        const supported = [...Object.keys(SUBMITTERS_BY_NODE_TYPE), ROUNDTABLE].join(', ');
        throw new Error(
          `Node "${id}" (type: ${type}) is not a chat input node. Supported types: ${supported}`,
        );
      }
      const message = textOf(given) || readTextBox(canvas.graphId, node);
      if (!message.trim()) {
        throw new Error('No message to send. Provide a message parameter or set node content first.');
      }
      const isOwn = textOf(given) !== '';
      const isSentAgain = !isOwn && message === node.data.userMessage;
      const author = isOwn ? AGENT : findAuthor(node, message);
      const inputId = isSentAgain ? id : giveMessage(canvas, node, { message, author });
      sentFrom.set(id, inputId);
      if (inputId !== id) canvas.showNode(inputId);
      if (submitter) actions[submitter](message, inputId);
      else sendRoundtable(actions, requireNode(canvas, inputId), message);
      return { nodeId: inputId, submitted: true, nodeType: type };
    },

    'find-response-node'({ inputNodeId, withText }) {
      const { id } = requireNode(canvas, inputNodeId);
      const askedId = sentFrom.get(id) ?? id;
      const answer = listAnswers(canvas, askedId).at(-1);
      // Before the first word, and between the tools that a model uses.
      const isAtWork = canvas.getNode(askedId)?.data.interactionState === 'processing';
      if (!answer) return { found: false, inputNodeId: id, isAtWork };
      const { type, data } = answer;
      return {
        found: true,
        inputNodeId: id,
        responseNodeId: answer.id,
        type,
        streamStatus: data.streamStatus ?? 'unknown',
        contentLength: textOf(data.content).length,
        isAtWork,
        ...(withText === true && { text: restoreCode(textOf(data.content), data) }),
      };
    },
  };
}

/** All that was said to an input node, tools in between or not, up to the messages that follow; the latest at the end. */
function listAnswers(canvas: CanvasOps, inputNodeId: string): CanvasNode[] {
  const nodes = canvas.getNodes();
  const { previous, next } = findNeighbours(canvas.getEdges());
  const messages = new Set(nodes.filter(({ type }) => type?.endsWith('Input')).map(({ id }) => id));
  const reached = reach([inputNodeId], next, (id) => !messages.has(id));
  const isLoose = (id: string) => id.startsWith(`turn_${inputNodeId}_`) && !previous.has(id);
  return nodes.filter(
    ({ id, type = '' }) => CHAT_RESPONSE_TYPES.has(type) && (reached.has(id) || isLoose(id)),
  );
}
