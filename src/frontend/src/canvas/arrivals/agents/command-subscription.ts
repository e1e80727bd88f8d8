import { type JsonRecord, recordOf } from '../../../../../shared/unknown-values.js';
import { followCommands } from '../../../lib/follow-commands.js';

export type AgentCommand = { commandId: string; action: string; params: JsonRecord };

/** Receives the commands of outside agents until the function that it returns is called. */
export function subscribeAgentCommands(onCommand: (command: AgentCommand) => void): () => void {
  return followCommands({
    isCanvas: true,
    onMessage(message) {
      // All other messages are meant for others.
      if (message.type !== 'command') return;
      const { commandId, action, params } = message;
      onCommand({ commandId, action, params: recordOf(params) });
    },
  });
}
