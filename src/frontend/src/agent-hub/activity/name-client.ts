import { ownValue } from '#shared/values/unknown-values.js';
import { AI_CLIENTS } from '../connect/ai-clients.js';

/** What other coding assistants call themselves. */
const ASSISTANTS: Record<string, string> = {
  'codex-mcp-client': 'Codex',
  'gemini-cli-mcp-client': 'Gemini CLI',
};

/** `claude-code-laptop` reads "Claude Code, laptop": so the connection dialog names them. */
export function nameClient(clientId: string): string {
  const client = AI_CLIENTS.find(({ value }) => clientId === value || clientId.startsWith(`${value}-`));
  if (!client) return ownValue(ASSISTANTS, clientId) ?? clientId;
  const rest = clientId.slice(client.value.length + 1).replaceAll('-', ' ');
  return rest && rest !== 'laptop' ? `${client.label}, ${rest}` : client.label;
}
