import { ownValue } from './records.js';

// The line above a message that an AI wrote in the user's place: models read it, and the memory keeps such messages
// apart from the user's own.

export const AI_SOURCE_LABELS: Readonly<Record<string, string>> = {
  'lumora-orchestrator': 'Lumora as orchestrator',
  'external-mcp': 'an external AI agent (via MCP)',
  'mcp-agent': 'an MCP agent',
  'auto-extracted': 'the system (auto-extraction)',
};

export function buildProvenanceLine(source: string, userName = 'the user'): string {
  const label = ownValue(AI_SOURCE_LABELS, source) ?? `an AI agent (source: ${source})`;
  return `[This message was authored by ${label}, not by ${userName}.]`;
}
