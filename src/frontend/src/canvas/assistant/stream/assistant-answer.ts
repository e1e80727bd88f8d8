import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CanvasNode, NodeData, StreamStatus } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/graph/random-id.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { passDraftOn } from '../../graph/kept-drafts.js';
import { DERIVED_EDGE_COLOUR, PROVIDER_THEME } from '../../graph/node-themes.js';
import { INPUT_NODE_SIZE } from '../../layout/node-size.js';
import { createSvgDisplayNodes } from '../../results/side-nodes.js';
import { addNotice } from '../../streams/add-notice.js';
import { followNextInput, nextInputId } from '../../streams/next-input.js';
import { createTurnChain, type NewNode } from '../../streams/turn-chain.js';
import { readUsageFields } from '../../streams/usage-fields.js';
import { createAssistantTools } from './assistant-tools.js';

export type AssistantAnswer = ReturnType<typeof createAssistantAnswer>;

type Options = {
  canvas: CanvasOps;
  inputNode: CanvasNode;
  threadId: string;
  /** Of a turn that goes on where a window has left it. */
  turnId?: string;
};

/** How the ids of all turns begin that send this message to the assistant. */
export function assistantTurnPrefix(inputNodeId: string): string {
  return `turn_${inputNodeId}_lumora_s`;
}

/** What comes back for one message to the assistant: texts and tools, one below the other. */
export function createAssistantAnswer({ canvas, inputNode, threadId, ...given }: Options) {
  const turnTag = assistantTurnPrefix(inputNode.id);
  const { turnId = `${turnTag}_${randomId(4)}` } = given;
  const chain = createTurnChain(canvas, { inputNode, colour: PROVIDER_THEME.lumora.accent, turnId });
  const textNodeIds: string[] = [];
  const texts: string[] = [];
  /** Told before the text that it belongs to. */
  let speaker: { model?: string; provider?: string } = {};

  const tools = createAssistantTools({
    canvas,
    turnId,
    addNode: add,
  });

  function add(node: NewNode, reason: string): void {
    chain.add(node);
    // The user stays with the message, which says why it failed and can be sent again.
    if (node.data.streamStatus !== 'error') canvas.followNode(node.id, `${reason}-Lumora`);
  }

  function addLumoraResponseNode(text: string, streamStatus: StreamStatus = 'streaming'): void {
    const id = `${turnTag}_${randomId(4)}`;
    const data: NodeData = {
      label: 'Lumora:',
      content: text,
      segments: [{ type: 'assistantText', content: text }],
      timestamp: new Date().toISOString(),
      threadId,
      streamStatus,
      ...speaker,
    };
    add({ id, type: 'lumoraResponse', style: { width: TALK_WIDTH }, data }, 'assistantText');
    textNodeIds.push(id);
    tools.closeGroup();
  }

  /** For the user alone: below what was said, or in its place. */
  function note(notice: string): void {
    if (textNodeIds.length === 0) addLumoraResponseNode('');
    addNotice(canvas, textNodeIds.at(-1)!, notice);
  }

  /** Ends what this turn has left open; other turns go on. */
  function end(streamStatus: StreamStatus, error?: string): void {
    tools.settle();
    for (const id of textNodeIds) {
      if (canvas.getNode(id)?.data.streamStatus !== 'streaming') continue;
      canvas.updateNodeData(id, error ? { streamStatus, error } : { streamStatus });
    }
  }

  return {
    turnId,
    startTool: tools.start,

    finishTool(event: Extract<ChatStreamEvent, { type: 'tool-result' }>): void {
      tools.finish(event);
      const { tool, result } = event;
      const outcome = { toolName: tool.name, result, projectId: canvas.projectId };
      for (const drawing of createSvgDisplayNodes(outcome)) chain.add(drawing, DERIVED_EDGE_COLOUR);
    },

    say(text: string): void {
      texts.push(text);
      addLumoraResponseNode(text);
    },

    note,

    /** What was said before belongs to it: an answer that is complete may be sent on to the next model. */
    showFailure(reason: string): void {
      end('error');
      addLumoraResponseNode(`⚠️ ${reason}`, 'error');
    },

    showUsage(event: Extract<ChatStreamEvent, { type: 'usage' }>): void {
      if (typeof event.inputTokens !== 'number') return;
      const { model, provider } = event;
      speaker = { ...(model && { model }), ...(provider && { provider }) };
      const fields = { ...readUsageFields(event), ...speaker };
      for (const id of new Set([textNodeIds.at(-1) ?? inputNode.id, inputNode.id])) {
        canvas.updateNodeData(id, fields);
      }
    },

    end,

    async addNextInput(): Promise<void> {
      // It goes below the answer, whose height is known only once it has been drawn.
      await canvas.settle();
      const id = nextInputId(inputNode.id);
      passDraftOn(canvas.graphId, inputNode.id, id);
      const data = { label: 'Your turn...', threadId };
      chain.add({ id, type: 'lumoraInput', ...INPUT_NODE_SIZE, style: INPUT_NODE_SIZE, data });
      followNextInput(canvas, id, 'followup-Lumora');
    },

    getText: () => texts.join('\n\n'),
  };
}
