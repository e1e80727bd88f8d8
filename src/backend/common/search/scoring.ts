import { DAY_MS } from '#shared/values/durations.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { isUserVoiceMemory } from '../exchanges/user-voice.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import { readTag } from '../records/read-tag.js';

const FORGOTTEN_AFTER_MS = 90 * DAY_MS;

const QUALITY_OF_TYPE: Record<string, number> = {
  imported_conversation: -0.15,
  memo: 0.1,
  conversation_summary: 0.1,
  notebook_page: 0.05,
};
const IMPORTANCE_OF_TYPE: Record<string, number> = { keystone: 0.7, memo: 0.5, conversation_summary: 0.5 };

/** From 1 for now (or later) down to 0 after 90 days. */
export function calcRecencyBoost({ timestamp }: MemoryEntry): number {
  return recencyOf(Date.parse(timestamp ?? ''), Date.now());
}

/** The same for a time in milliseconds. */
export function recencyOf(time: number, now: number): number {
  return Number.isNaN(time) ? 0 : 1 - Math.min(1, Math.max(0, (now - time) / FORGOTTEN_AFTER_MS));
}

/** 1 when the text holds the query without regard to case, else next to nothing. */
export function calcLexicalScore(text: string, query: string): number {
  return scoreLowerCase(text.toLowerCase(), query.toLowerCase());
}

export function lexicalSimilarity(first: string, second: string): number {
  return similarityOfLowerCase(first.toLowerCase(), second.toLowerCase());
}

/** The same for texts that are in lower case already. */
export function similarityOfLowerCase(first: string, second: string): number {
  return (scoreLowerCase(first, second) + scoreLowerCase(second, first)) / 2;
}

function scoreLowerCase(text: string, query: string): number {
  const wanted = query.trim();
  if (wanted === '') return 0;
  return text.includes(wanted) ? 1 : 0.1;
}

export function calcProvenanceBoost(entry: MemoryEntry, project?: string): number {
  const isSaidByUser = readTag(entry.tags, 'speaker') !== undefined && isUserVoiceMemory(entry);
  return (isSaidByUser ? 0.2 : 0) + (project && entry.tags?.includes(`project:${project}`) ? 0.2 : 0);
}

export function calcSourceQualityBoost({ type, tags, content }: MemoryEntry): number {
  let boost = ownValue(QUALITY_OF_TYPE, type.toLowerCase()) ?? 0;
  if (tags?.some((tag) => tag.startsWith('source:claude-code'))) boost += 0.08;
  if (content.length > 500) boost += 0.05;
  if (content.length < 50) boost -= 0.05;
  return boost;
}

export function calcImportanceBoost({ type, data }: MemoryEntry): number {
  const given = data?.importance;
  const importance = typeof given === 'number' ? given : ownValue(IMPORTANCE_OF_TYPE, type.toLowerCase());
  return 0.2 * Math.min(1, Math.max(0, importance ?? 0));
}
