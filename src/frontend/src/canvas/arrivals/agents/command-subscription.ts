import { followTopic } from '#lib/window/window-topics.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

export type AgentCommand = { commandId: string; action: string; params: JsonRecord };

/** Receives the commands of outside agents until the function that it returns is called. */
export function subscribeAgentCommands(onCommand: (command: AgentCommand) => void): () => void {
  return followTopic('canvas-commands', {
    onEvent(message) {
      // All other messages are meant for others.
      if (message.type !== 'command') return;
      const { commandId, action, params } = message;
      onCommand({ commandId, action, params: recordOf(params) });
    },
  });
}
