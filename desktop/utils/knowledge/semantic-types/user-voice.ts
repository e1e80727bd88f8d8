import type { MemoryEntry } from '#store/records/memory-entry.js';
import { readTag } from './read-tag.js';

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
  return speaker === undefined || speaker === 'user' || speaker === 'human';
}
