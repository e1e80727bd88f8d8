/** What the command channel tells whoever listens to it. */
export type CommandChannelMessage =
  | { type: 'connected'; timestamp: number }
  /** Only to the open canvas, which carries it out and answers with a `CommandChannelResult`. */
  | { type: 'command'; commandId: string; action: string; params?: unknown }
  | { type: 'switch-view'; view: string }
  | { type: 'switch-flows-subview'; subView: FlowsSubView }
  | { type: 'select-project'; projectId: string };

export type FlowsSubView = 'flows' | 'chat';

/** How a command has ended. */
export type CommandChannelResult = {
  commandId: string;
  success: boolean;
  result: unknown;
  error: string | null;
};
