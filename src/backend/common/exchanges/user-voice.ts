import { isOwnName } from '#shared/memory/own-name.js';
import { learnedBy } from '../records/learned.js';
import type { MemoryEntry, StoredEntry } from '../records/memory-entry.js';
import { readTag } from '../records/read-tag.js';
import { isWholeTurn, readSide } from './group-exchanges.js';

/** Written by models or by the system, or, like merged conversations, not by the user alone. */
export const AI_VOICE_TYPES: ReadonlySet<string> = new Set([
  'daily_insight',
  'consolidation_memo',
  'memo',
  'self_note',
  'document_ai_summary',
  'document_summary',
  'lumoraResponse',
  'related_edge',
  'conversation',
  'conversation_summary',
  'identity_profile',
  'project_metadata',
  'project_roadmap',
  'reflection',
  'keystone',
]);

/** They sum up what was said and are no evidence of it. */
export const SUMMARY_TYPES = ['memo', 'conversation_summary'];

/**
 * Tells whether a memory holds the user's own words. Whoever draws conclusions about the user asks this first, so that
 * what a model said is never taken for what the user said.
 */
export function isUserVoiceMemory(entry: MemoryEntry | null | undefined): boolean {
  if (!entry?.content?.trim() || AI_VOICE_TYPES.has(entry.type)) return false;
  const speaker = readTag(entry.tags, 'speaker');
  return speaker === undefined || (isOwnName(speaker) && !isAskedByAi(entry));
}

/** The AI that has written what stands there in the user's place; undefined for the user's own words. */
export function readAskingAi(entry: MemoryEntry): string | undefined {
  const actor = readTag(entry.tags, 'actor');
  return learnedBy(entry).author ?? (isOwnName(actor) ? undefined : actor);
}

export const isAskedByAi = (entry: MemoryEntry) => readAskingAi(entry) !== undefined;

/** What the user has said or written themselves in a memory; of a whole turn, the half that is theirs. */
export function readOwnWords(entry: StoredEntry): string | undefined {
  if (isWholeTurn(entry)) return (!isAskedByAi(entry) && readSide(entry, 'user')) || undefined;
  return isUserVoiceMemory(entry) ? entry.content : undefined;
}
