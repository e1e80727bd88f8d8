/** What the command channel tells whoever listens to it. */
export type CommandChannelMessage =
  | { type: 'connected'; timestamp: number }
  /** Only to the open canvas, which carries it out and answers with a `CommandChannelResult`. */
  | { type: 'command'; commandId: string; action: string; params?: unknown }
  | { type: 'switch-view'; view: string }
  | { type: 'switch-flows-subview'; subView: FlowsSubView }
  | { type: 'select-project'; projectId: string };

/** What other programs can have the open canvas do. Whether the user is asked first, `command-consent.ts` says. */
export type CanvasAction =
  | 'get-graph-state'
  | 'get-node-data'
  | 'find-response-node'
  | 'add-node'
  | 'set-node-content'
  | 'update-node-data'
  | 'submit-chat'
  | 'connect-nodes'
  | 'toggle-edge-auto-forward'
  | 'move-node'
  | 'layout-graph'
  | 'remove-node'
  | 'remove-orphan-inputs'
  | 'clear-canvas'
  | 'run-script';

export type FlowsSubView = 'flows' | 'chat';

/** How a command has ended. */
export type CommandChannelResult = {
  commandId: string;
  success: boolean;
  result: unknown;
  error: string | null;
};
