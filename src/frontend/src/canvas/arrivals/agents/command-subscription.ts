import { isRecord, type JsonRecord } from '../../../../../shared/records.js';
import { followCommands } from '../../../lib/follow-commands.js';

export type AgentCommand = { commandId: unknown; action: string; params: JsonRecord };

/** Receives the commands of outside agents until the function that it returns is called. */
export function subscribeAgentCommands(onCommand: (command: AgentCommand) => void): () => void {
  return followCommands('/api/command-channel/subscribe', ({ type, commandId, action, params }) => {
    // All other messages are meant for others.
    if (type !== 'command') return;
    onCommand({ commandId, action: String(action), params: isRecord(params) ? params : {} });
  });
}
