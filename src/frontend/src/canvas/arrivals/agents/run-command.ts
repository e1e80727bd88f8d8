import { sendJson } from '#lib/server/api.js';
import type { CanvasAction, CommandChannelResult } from '#shared/lumora/command-channel.js';
import { errorMessage, type JsonRecord, ownValue } from '#shared/values/unknown-values.js';
import { knownProjects } from '../../../projects/project-list.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { createChatCommands } from './chat-commands.js';
import type { AgentCommand } from './command-subscription.js';
import { createGraphCommands } from './graph-commands.js';
import { createNodeCommands } from './node-commands.js';

/** By the name of the action. A handler returns what the agent gets, or throws what it is told. */
export type CommandHandlers = Partial<Record<CanvasAction, (params: JsonRecord) => JsonRecord>>;

const KEPT_FROM_AGENTS =
  'The user keeps this project from other programs. Only they can share it, on the Projects screen.';

/** Carries out the commands of agents on one graph, and reports how each has ended. */
export function createCommandRunner(canvas: CanvasOps, actions: ChatActions) {
  const handlers: CommandHandlers = {
    ...createGraphCommands(canvas),
    ...createNodeCommands(canvas),
    ...createChatCommands(canvas, actions),
  };

  function run(action: string, params: JsonRecord) {
    try {
      if (knownProjects().some(({ id, isPrivate }) => isPrivate && id === canvas.projectId)) {
        throw new Error(KEPT_FROM_AGENTS);
      }
      const handler = ownValue(handlers, action);
      if (!handler) throw new Error(`Unknown action: ${action}`);
      return { success: true, result: handler(params), error: null };
    } catch (error) {
      return { success: false, result: null, error: errorMessage(error) || 'Command execution failed' };
    }
  }

  return async ({ commandId, action, params }: AgentCommand): Promise<void> => {
    const result: CommandChannelResult = { commandId, ...run(action, params) };
    // An agent that gets no result is told so by the server after a while.
    await sendJson('POST', '/api/command-channel/result', result).catch(() => {});
  };
}
