/*
 * Gathers what a turn with the assistant does in its own way, so that the code for turns can call
 * it through one object. Before sending, it can object to a message and adds fields to the
 * request; during the answer, it makes the tool nodes and shows the events. Tool results and
 * errors are dealt with here alone, a usage event is also passed on to the common `showEvent`, and
 * other events go straight there.
 */
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { DERIVED_EDGE_COLOUR } from '../../graph/node-themes.js';
import type { ProviderMessage } from '../../history/provider-message.js';
import { createSvgDisplayNodes } from '../../results/side-nodes.js';
import { showEvent } from '../../streams/show-event.js';
import type { createToolNodes } from '../../streams/tool-nodes.js';
import type { Turn } from '../../streams/turn.js';
import { createAssistantTools } from './assistant-tools.js';
import { collectBypassedNodeDigests } from './bypassed-nodes.js';
import { isRepeatedMessage } from './repeated-message.js';

/** In what a turn with the assistant differs from one with a provider's model. */
export type AssistantWays = {
  /** Why a message is better not sent. */
  findObjection: (turn: Turn, history: ProviderMessage[]) => string | undefined;
  /** What the request tells beside the conversation. */
  describeCanvas: (canvas: CanvasOps, inputNodeId: string) => JsonRecord;
  createTools: typeof createToolNodes;
  showEvent: (turn: Turn, event: ChatStreamEvent) => Promise<void>;
};

const REPEATED =
  'Blocked a glitched send: the outgoing message was an exact duplicate of your previous turn. Please send again from the newest input node.';

export const ASSISTANT_WAYS: AssistantWays = {
  // `undefined` means that nothing speaks against sending.
  findObjection: (turn, history) => (isRepeatedMessage(turn, history) ? REPEATED : undefined),
  describeCanvas: (canvas, inputNodeId) => ({
    clientGraphState: [],
    bypassedNodes: collectBypassedNodeDigests(canvas, inputNodeId),
  }),
  createTools: createAssistantTools,
  showEvent: showAssistantEvent,
};

async function showAssistantEvent(turn: Turn, event: ChatStreamEvent): Promise<void> {
  const { canvas, inputNode, answers, tools, chain } = turn;
  switch (event.type) {
    case 'tool-result': {
      tools.finish(event);
      const outcome = { toolName: event.tool.name, result: event.result, projectId: canvas.projectId };
      // A drawing in the result becomes a further node in the chain, even if the start of its tool
      // was never told.
      for (const drawing of createSvgDisplayNodes(outcome)) chain.add(drawing, DERIVED_EDGE_COLOUR);
      break;
    }
    case 'usage': {
      // The user's settings choose who speaks as the assistant. It is told before the text that it belongs to.
      const speaker = { model: event.model, provider: event.provider };
      answers.noteSpeaker(speaker);
      canvas.updateNodeData(inputNode.id, speaker);
      // The common part still has to run, since only the speaker was noted here.
      await showEvent(turn, event);
      break;
    }
    case 'error':
      // Tools without a result are settled before the failure is written, so that none seems to
      // run on beside it. Nothing is thrown, and later events can still be shown.
      tools.settle('error');
      await answers.addFailure(event.error || 'Lumora error');
      break;
    default:
      await showEvent(turn, event);
  }
}
