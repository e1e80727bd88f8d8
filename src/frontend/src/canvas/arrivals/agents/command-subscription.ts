import { isRecord, type JsonRecord } from '../../../../../shared/records.js';

export type AgentCommand = { commandId: unknown; action: string; params: JsonRecord };

const FIRST_DELAY_MS = 3000;
const LONGEST_DELAY_MS = 30_000;

/** Receives the commands of outside agents until the function that it returns is called. */
export function subscribeAgentCommands(onCommand: (command: AgentCommand) => void): () => void {
  let delayMs = FIRST_DELAY_MS;
  let source: EventSource;
  let retry: ReturnType<typeof setTimeout>;

  function open(): void {
    source = new EventSource('/api/command-channel/subscribe');
    source.onopen = () => {
      delayMs = FIRST_DELAY_MS;
    };
    source.onmessage = ({ data }) => {
      const command = readCommand(data);
      if (command) onCommand(command);
    };
    source.onerror = () => {
      source.close();
      retry = setTimeout(open, delayMs);
      delayMs = Math.min(delayMs * 1.5, LONGEST_DELAY_MS);
    };
  }

  open();
  return () => {
    source.close();
    clearTimeout(retry);
  };
}

/** Null for messages that are meant for others. */
function readCommand(text: string): AgentCommand | null {
  let message: unknown;
  try {
    message = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isRecord(message) || message.type !== 'command') return null;
  const { commandId, action, params } = message;
  return { commandId, action: String(action), params: isRecord(params) ? params : {} };
}
