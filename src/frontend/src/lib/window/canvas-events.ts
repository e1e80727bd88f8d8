import type { CanvasChangeOutcome } from '#shared/lumora/lumora-tool-events.js';

/** What every event carries by which the assistant asks for a change. */
type AssistantRequest = {
  /** The graph to change. Without it, whichever is open is meant. */
  graphId?: string;
  /** Called by the canvas that makes the change, with what comes of it. */
  respondWith?(outcome: Promise<CanvasChangeOutcome>): void;
};

/** What the assistant has the canvas do. Models leave out what they like. */
export type AssistantEvents = {
  'kestrelbay:lumora-add-orchestrator-input': AssistantRequest & {
    nodeId?: string;
    content?: string;
    providers?: string[];
    label?: string;
    source?: string;
  };
  'kestrelbay:lumora-canvas-spawn-roundtable': AssistantRequest & {
    nodeId?: string;
    content?: string;
    providers?: string[];
    synthesisDepth?: string;
  };
  'kestrelbay:lumora-canvas-fire-roundtable': AssistantRequest & { nodeId?: string };
  /** Without coordinates the note goes where the user is looking. */
  'kestrelbay:lumora-canvas-add-note': AssistantRequest & {
    nodeId?: string;
    content?: string;
    x?: number | null;
    y?: number | null;
    source?: string;
  };
  'kestrelbay:lumora-canvas-connect': AssistantRequest & { sourceId?: string; targetId?: string };
  'kestrelbay:lumora-canvas-move': AssistantRequest & { nodeId?: string; x?: number; y?: number };
  'kestrelbay:lumora-canvas-remove': AssistantRequest & { nodeId?: string };
  'kestrelbay:lumora-canvas-create-decision-point': AssistantRequest & {
    nodeId?: string;
    question?: string;
    options?: string[];
    x?: number | null;
    y?: number | null;
    createdBy?: string;
  };
  'kestrelbay:lumora-canvas-auto-layout': AssistantRequest & { direction?: string };
  'kestrelbay:lumora-canvas-clear': AssistantRequest;
};

/** Events through which nodes, the assistant and agents change the open canvas. Details come from many sides. */
export type CanvasEvents = AssistantEvents & {
  'kestrelbay:update-node': { nodeId?: string; updates?: Record<string, unknown> };
  'kestrelbay:tool-result': {
    /** The node that ran the tool; without it, the graph is meant that the user sees. */
    nodeId?: string;
    toolName?: string;
    toolResult?: unknown;
    toolArgs?: unknown;
    status?: string;
    errorDetails?: unknown;
  };
  /** Hands a tool's result to the nodes that the source node leads to. */
  'kestrelbay:push-downstream': { sourceNodeId?: string; result?: unknown; toolName?: string };
  /** Puts a text into the text box of an input node. */
  'kestrelbay:sync-input-text': { nodeId?: string; text?: string };
  'kestrelbay:add-custom-node': { nodeId?: string };
  'kestrelbay:typewriter-toggle': { enabled: boolean };
  /** Show and hide the node palette and the bar of models. */
  'kestrelbay:toggle-toolsbar': { visible?: unknown };
  'kestrelbay:toggle-modelbar': { visible?: unknown };
  'kestrelbay:auto-memo-toggle': { enabled: boolean };

  'kestrelbay:orchestrator-input-submit': {
    nodeId?: string;
    content?: string;
    providers?: string[];
    source?: string;
    threadId?: string;
  };
};
