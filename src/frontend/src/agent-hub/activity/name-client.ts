import { AI_CLIENTS } from '../connect/ai-clients.js';

/** `claude-code-laptop` reads "Claude Code, laptop": so the connection dialog names them. */
export function nameClient(clientId: string): string {
  const client = AI_CLIENTS.find(({ value }) => clientId === value || clientId.startsWith(`${value}-`));
  if (!client) return clientId;
  const rest = clientId.slice(client.value.length + 1).replaceAll('-', ' ');
  return rest && rest !== 'laptop' ? `${client.label}, ${rest}` : client.label;
}
