import { AI_SOURCE_LABELS } from '#shared/chat/provenance-line.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { textIn } from '../graph/node-fields.js';

const UNKNOWN_AI = 'unknown-ai';

/** The last message that an input node was given by somebody else than the user. */
const givenMessages = new Map<string, { message: string; author: string }>();

/** An answer that was sent on. */
export function noteForwarded(inputNodeId: string, message: string): void {
  givenMessages.set(inputNodeId, { message, author: UNKNOWN_AI });
}

/** What an outside agent has written: it approves nothing in the user's name. */
export function noteAgentMessage(inputNodeId: string, message: string): void {
  givenMessages.set(inputNodeId, { message, author: 'external-mcp' });
}

/** The AI that wrote a message, so that it is not remembered as the user's words; undefined for the user. */
export function findAuthor({ id, type, data }: CanvasNode, message: string): string | undefined {
  const given = givenMessages.get(id);
  if (given?.message === message) return given.author;
  if (type !== 'orchestratorInput') return undefined;
  const source = textIn(data.source) || 'lumora-orchestrator';
  return Object.hasOwn(AI_SOURCE_LABELS, source) ? source : UNKNOWN_AI;
}
