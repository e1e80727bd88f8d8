import { createWorkSlices } from '#base/processes/work-slices.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isUserVoiceMemory } from '#store/exchanges/user-voice.js';
import { writeWithoutSpeaker } from '#store/exchanges/write-for-models.js';
import { isImportedTalk } from '#store/imports/imported.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';

export const RAW_LIMIT = 40;
const USER_TAGGED_LIMIT = 20;
const MILESTONE_LIMIT = 10;
const RECENT_LIMIT = 20;
const MAX_CONTENT_LENGTH = 800;

/** Besides all that says of itself that it was imported. */
const RAW_TYPES = new Set([
  'cursor_chat',
  'chatgpt_web',
  'claude_conversation',
  'gemini_conversation',
  'document_chunk',
  'document_summary',
]);
const SOURCE_OF_TYPE = new Map([
  ['cursor_chat', 'cursor'],
  ['chatgpt_web', 'chatgpt'],
  ['claude_conversation', 'claude'],
  ['gemini_conversation', 'gemini'],
]);
const SPEAKERS = ['user', 'assistant', 'system'];
const USER_TAGS = new Set(['identity', 'goal', 'self', 'summary']);

/** A balanced sample of what tells of the user, one line for each memory. */
export async function selectSummarizableMemories(memories: readonly StoredEntry[]): Promise<string[]> {
  const slices = createWorkSlices();
  const bySource = new Map<string, Newest>();
  const userTagged = createNewest(USER_TAGGED_LIMIT);
  const milestones = createNewest(MILESTONE_LIMIT);
  // Some of them will already be among the others.
  const recent = createNewest(RAW_LIMIT + USER_TAGGED_LIMIT + MILESTONE_LIMIT + RECENT_LIMIT);
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    const { type, tags = [] } = entry;
    if (isNoisy(entry)) continue;
    if (RAW_TYPES.has(type) || isImportedTalk(entry)) {
      const source = sourceOf(entry);
      const newest = bySource.get(source) ?? createNewest(RAW_LIMIT);
      bySource.set(source, newest);
      newest.offer(entry);
    }
    if (type === 'identity_profile') continue;
    if (tags.some((tag) => USER_TAGS.has(tag))) userTagged.offer(entry);
    if (type === 'milestone') milestones.offer(entry);
    recent.offer(entry);
  }
  const chosen = [...takeInTurns([...bySource.values()]), ...userTagged.entries, ...milestones.entries];
  const taken = new Set(chosen.map(nameMoment));
  const others = recent.entries.filter((entry) => !taken.has(nameMoment(entry))).slice(0, RECENT_LIMIT);
  return [...withoutRepeats([...chosen, ...others])].map(toLine);
}

/** A text that was cut says so. */
export function summarizeText(text: string): string {
  if (text.length > MAX_CONTENT_LENGTH) return `${cutText(text, MAX_CONTENT_LENGTH)}...`;
  return text.trim().replace(/\n{2,}/g, '\n');
}

type Newest = ReturnType<typeof createNewest>;

/** Keeps the newest few of many, newest first: sorting the whole store would hold up everybody. */
function createNewest(limit: number) {
  const entries: StoredEntry[] = [];
  const times: number[] = [];

  function offer(entry: StoredEntry): void {
    const time = timeOf(entry);
    if (entries.length === limit && time <= times[limit - 1]!) return;
    const place = times.findIndex((other) => other < time);
    const index = place < 0 ? entries.length : place;
    entries.splice(index, 0, entry);
    times.splice(index, 0, time);
    entries.length = Math.min(entries.length, limit);
    times.length = entries.length;
  }

  return { entries, offer };
}

/** The newest of each source, then the second newest of each, and so on. */
function takeInTurns(sources: Newest[]): StoredEntry[] {
  const rounds = Array.from({ length: RAW_LIMIT }, (_, round) =>
    sources.flatMap(({ entries }) => entries[round] ?? []),
  );
  return rounds.flat().slice(0, RAW_LIMIT);
}

function withoutRepeats(entries: StoredEntry[]): Iterable<StoredEntry> {
  const firsts = new Map<string, StoredEntry>();
  for (const entry of entries) {
    const key = `${entry.type}\n${entry.content.replace(/\s+/g, ' ').trim().slice(0, 50)}`;
    if (!firsts.has(key)) firsts.set(key, entry);
  }
  return firsts.values();
}

/** Links between memories say nothing, and every new memory brings some. */
function isNoisy({ type, tags = [] }: StoredEntry): boolean {
  return (
    type === 'project_metadata' ||
    type === 'related_edge' ||
    tags.some((tag) => tag.startsWith('project_id:') || tag.toLowerCase() === 'source:global')
  );
}

function nameMoment({ timestamp, content }: StoredEntry): string {
  return `${timestamp}\n${content.slice(0, 20)}`;
}

function toLine(entry: StoredEntry): string {
  const speaker = tagValue(entry.tags, 'speaker:')?.split(':')[0] ?? '';
  const isOwn = speaker !== 'user' || isUserVoiceMemory(entry);
  const known = isOwn && SPEAKERS.includes(speaker) ? speaker : 'unknown';
  return `[type:${entry.type}][speaker:${known}][source:${sourceOf(entry)}] ${summarizeText(writeWithoutSpeaker(entry))}`;
}

function sourceOf({ type, tags }: StoredEntry): string {
  const tagged = tagValue(tags, 'source:');
  if (tagged !== undefined) return tagged.split(':')[0] || 'unknown';
  return SOURCE_OF_TYPE.get(type) ?? 'unknown';
}
