import { readableText } from '#lib/words/readable-memory.js';
import type { ArchivedMemory } from '#shared/memory/archived-memories.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';

const SHOWN_ID_LENGTH = 8;
/** The list holds no more of a memory. */
const LISTED_LENGTH = 300;

/** For lists, where blank lines only take room. */
export function readBeginning(
  memory: Pick<ArchivedMemory, 'type' | 'content'>,
  isCut = memory.content.length >= LISTED_LENGTH,
): string {
  const text = readEntryText(memory).replaceAll(/\n\s*\n/g, '\n');
  return isCut ? `${text}…` : text;
}

/** What a memory reads as: links between two memories are stored as data. */
export function readEntryText({ type, content }: Pick<ArchivedMemory, 'type' | 'content'>): string {
  const edge = type === 'related_edge' ? parseEdge(content) : null;
  if (!edge) return readableText(content).trim() || '(empty)';
  const { fromId, toId, reason, score, groupKey } = edge;
  return [
    `Edge: ${shorten(fromId)}... → ${shorten(toId)}... — ${textOf(reason) || 'link'}`,
    typeof score === 'number' && `(${score.toFixed(2)})`,
    groupKey && `[${groupKey}]`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Null for a content that the list has cut off. */
function parseEdge(content: string) {
  try {
    const edge: unknown = JSON.parse(content);
    return isRecord(edge) ? edge : null;
  } catch {
    return null;
  }
}

function shorten(id: unknown): string {
  return textOf(id).slice(0, SHOWN_ID_LENGTH);
}
