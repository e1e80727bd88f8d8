import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import { AI_SOURCE_LABELS } from '../../../../shared/provenance-line.js';
import { textIn } from '../graph/node-fields.js';

const UNKNOWN_AI = 'unknown-ai';

/** The last answer that was sent on to an input node as its message. */
const forwardedMessages = new Map<string, string>();

export function noteForwarded(inputNodeId: string, message: string): void {
  forwardedMessages.set(inputNodeId, message);
}

/** The AI that wrote a message, so that it is not remembered as the user's words; undefined for the user. */
export function findAuthor({ id, type, data }: CanvasNode, message: string): string | undefined {
  if (forwardedMessages.get(id) === message) return UNKNOWN_AI;
  if (type !== 'orchestratorInput') return undefined;
  const source = textIn(data.source) || 'lumora-orchestrator';
  return Object.hasOwn(AI_SOURCE_LABELS, source) ? source : UNKNOWN_AI;
}
