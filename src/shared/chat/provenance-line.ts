import { ownValue } from '../values/unknown-values.js';

// The line above a message that an AI wrote in the user's place: models read it, and the memory keeps such messages
// apart from the user's own.

export const AI_SOURCE_LABELS: Readonly<Record<string, string>> = {
  'lumora-orchestrator': 'Lumora as orchestrator',
  'external-mcp': 'an external AI agent (via MCP)',
  'mcp-agent': 'an MCP agent',
  'auto-extracted': 'the system (auto-extraction)',
};

export const PROVENANCE_LINE_START = '[This message was authored by ';

/** Above a message, or above the question of a whole turn as memories keep it. */
const PROVENANCE_LINE = /^((?:User: )?(?:\[\d{4}-[^\]\n]*\] )?)\[This message was authored by [^\]\n]*\]\n\n/;

/** What was written, for those who are told its author in another way. */
export function withoutProvenanceLine(text: string): string {
  return text.replace(PROVENANCE_LINE, '$1');
}

export function describeAiSource(source: string): string {
  return ownValue(AI_SOURCE_LABELS, source) ?? `an AI agent (source: ${source})`;
}

export function buildProvenancePrefixLine(source: string, userName?: string | null): string {
  return `${startOfProvenanceLine(source)}${userName?.trim() || 'the user'}.]`;
}

/** All of the line but the user's name, which need not be known to recognise it. */
export function startOfProvenanceLine(source: string): string {
  return `${PROVENANCE_LINE_START}${describeAiSource(source)}, not by `;
}
