import { type Clock, systemClock } from '#base/clock/clock.js';
import type { CommandChannelMessage, CommandChannelResult } from '#shared/lumora/command-channel.js';
import type { WindowTopics } from '../../system/window-topics/window-topics.js';
import { createEventStreams } from './event-streams.js';

/** Without a result where the canvas has sent none. */
type CommandOutcome = { success: true; result?: unknown } | { success: false; error: string };

type CommandAnswer = CommandOutcome | 'nobody-there' | 'nobody-left' | 'already-pending' | 'timed-out';

type SeenView = { view: string; timestamp: number };

export const COMMAND_TIMEOUT = 30_000;

/** Lets outside agents work on the open canvas and choose what the interface shows. Nothing outlives the run. */
export function createCommandChannel({
  clock = systemClock,
  windowTopics,
}: {
  clock?: Clock;
  windowTopics: WindowTopics;
}) {
  /** Open canvases, which carry out commands. */
  const sseClients = createEventStreams(clock);
  /** Windows, which only follow where they are led. */
  const viewSubscribers = createEventStreams(clock);
  windowTopics.serve('canvas-commands', sseClients.addWindow);
  windowTopics.serve('view-commands', viewSubscribers.addWindow);
  const pendingCommands = new Map<string, (answer: CommandAnswer) => void>();
  let lastViewSwitch: SeenView | null = null;
  let reportedView: SeenView | null = null;

  /** Waits for the canvas. Only one gets the command, so that it is never carried out twice. */
  function execute(commandId: string, action: string, params: unknown): Promise<CommandAnswer> {
    if (sseClients.count() === 0) return Promise.resolve('nobody-there');
    // Taking the place of the first command would leave its sender without an answer.
    if (pendingCommands.has(commandId)) return Promise.resolve('already-pending');
    return new Promise((resolve) => {
      const settle = (answer: CommandAnswer) => {
        stopTimer();
        pendingCommands.delete(commandId);
        resolve(answer);
      };
      const stopTimer = clock.after(COMMAND_TIMEOUT, () => settle('timed-out'));
      pendingCommands.set(commandId, settle);
      if (!sseClients.sendToFirst({ type: 'command', commandId, action, params })) settle('nobody-left');
    });
  }

  /** False when nobody waits for it. */
  function acceptResult({ commandId, success, result, error }: CommandChannelResult): boolean {
    const settle = pendingCommands.get(commandId);
    settle?.(success ? { success, result } : { success, error: error || 'Command failed' });
    return settle !== undefined;
  }

  /** Answers how many listeners have got it. */
  function broadcast(message: CommandChannelMessage): number {
    return sseClients.sendToAll(message) + viewSubscribers.sendToAll(message);
  }

  function switchView(view: string): number {
    lastViewSwitch = { view, timestamp: clock.now() };
    return broadcast({ type: 'switch-view', view });
  }

  function reportView(view: string): void {
    reportedView = { view, timestamp: clock.now() };
  }

  function describeView() {
    return {
      currentView: reportedView?.view ?? null,
      viewTimestamp: reportedView?.timestamp ?? null,
      lastRequestedView: lastViewSwitch?.view ?? null,
      lastSwitchTimestamp: lastViewSwitch?.timestamp ?? null,
      commandChannelActive: sseClients.count() > 0,
      connectedClients: sseClients.count(),
      viewSubscribers: viewSubscribers.count(),
    };
  }

  function describeStatus() {
    return {
      connectedClients: sseClients.count(),
      viewSubscribers: viewSubscribers.count(),
      pendingCommands: pendingCommands.size,
      ready: sseClients.count() > 0,
    };
  }

  return {
    subscribe: sseClients.setupSseClient,
    subscribeToViews: viewSubscribers.setupSseClient,
    execute,
    acceptResult,
    broadcast,
    switchView,
    reportView,
    describeView,
    describeStatus,
  };
}
