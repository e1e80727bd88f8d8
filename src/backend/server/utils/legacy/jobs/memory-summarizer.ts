/*
 * Picks the memories that say most about the user, asks a model for a portrait of them and stores
 * the answer as a log file and as the identity summary. Earlier portraits are left out first, so a
 * new one doesn't rest on the last. Both writes come after the check for an empty answer, so a
 * failed run leaves the old summary in place.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { MemoryManager } from '#store/memory-manager.js';
import { newestFirst, type StoredEntry } from '#store/records/memory-entry.js';
import { withoutEarlierPortraits } from '#store/records/portraits.js';
import { askChatModel, openChatClient } from '../openai-chat.js';
import { writeToLogs } from './log-folder.js';

const TELLING_TAGS = ['identity', 'goal', 'self', 'summary'];
const NEWEST_COUNT = 100;
const MAX_LENGTH = 800;

/** Has a model describe the user from what is remembered, and keeps that as the identity summary. */
export async function runMemorySummarizer(): Promise<{ summary: string; outputPath: string }> {
  const memory = new MemoryManager();
  const memories = selectMemories(withoutEarlierPortraits(await memory.getMemories()));
  const summary = await askChatModel(await openChatClient(), {
    model: 'gpt-4o',
    system:
      "You are a reflective AI tasked with summarizing a user's identity, tone, goals, and memory patterns based on their shared memory archive.",
    prompt: memories.map((entry) => `[${entry.type}] ${shorten(entry)}`).join('\n'),
  });
  if (!summary) throw new Error('The model answered without a text, so the identity summary stays as it is');
  const outputPath = await writeToLogs('memory-summary.txt', summary);
  await memory.updateIdentitySummary(summary);
  return { summary, outputPath };
}

/**
 * Tagged entries come first, then milestones, then the newest hundred. The map keeps that order,
 * and an entry found in several groups stays at its first place.
 */
function selectMemories(memories: readonly StoredEntry[]): StoredEntry[] {
  const selected = new Map<string, StoredEntry>();
  for (const entry of [
    ...memories.filter(({ tags }) => tags?.some((tag) => TELLING_TAGS.includes(tag))),
    ...memories.filter(({ type }) => type === 'milestone'),
    ...newestFirst(memories).slice(0, NEWEST_COUNT),
  ]) {
    // Entries with the same timestamp and the same first ten characters count as one.
    const key = `${entry.timestamp} ${entry.content.slice(0, 10)}`;
    if (!selected.has(key)) selected.set(key, entry);
  }
  return [...selected.values()];
}

function shorten(entry: StoredEntry): string {
  // A profile goes in whole, whatever its length.
  if (entry.type === 'identity_profile') return entry.content;
  const content = writeForModels(entry);
  // The limit applies before tidying, so blank lines count towards the 800, and the dots come on
  // top of it.
  if (content.length > MAX_LENGTH) return `${cutText(content, MAX_LENGTH)}...`;
  return content.trim().replace(/\n{2,}/g, '\n');
}
