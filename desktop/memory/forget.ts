import { HOUR_MS } from '#base/clock/clock.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { graphMark, marksOf, projectMark } from '#store/privacy/marked-record.js';
import { type StoredEntry, tagValue, timeOf } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { groupMessages } from './recall/join-messages.js';
import { withoutTime } from './spoken-text.js';
import { readTurn } from './turn-text.js';

/** So much of a message tells it from others. */
const START_LENGTH = 100;

/** What memory keeps of a project: all that was said in it, and what was made from that. Keystones have a list of their own. */
export async function findProjectMemories(
  memoryManager: Pick<MemoryManager, 'getMemories'>,
  { id, primaryGraphId }: Pick<ProjectEntry, 'id'> & { primaryGraphId?: string | null },
): Promise<StoredEntry[]> {
  const marks = new Set([projectMark(id)]);
  if (primaryGraphId) marks.add(graphMark(primaryGraphId));
  return filterInSlices(
    await memoryManager.getMemories(),
    (entry) => {
      if (entry.type === 'keystone') return false;
      for (const mark of marksOf(entry)) if (marks.has(mark)) return true;
      // Graph ids come back with names: what names another project was said there.
      const isOfGraph = primaryGraphId && conversationOf(entry) === primaryGraphId;
      return isOfGraph && tagValue(entry.tags, 'project:') === undefined;
    },
    { pauseMs: 0 },
  );
}

/** Deletes a memory with every copy of what it says, wherever that lies. Answers how many records are gone. */
export async function forgetMemory(
  memoryManager: Pick<MemoryManager, 'forgetEntries' | 'getConversation' | 'getMemories' | 'getMemory'>,
  id: string,
): Promise<number> {
  const memory = await memoryManager.getMemory(id);
  if (!memory) return 0;
  const { content } = memory;
  const same = await filterInSlices(
    await memoryManager.getMemories(),
    (entry) => entry.content === content && entry.type === memory.type,
    { pauseMs: 0 },
  );
  const ids = new Set(same.map((entry) => entry.id));
  const conversation = conversationOf(memory);
  if (conversation !== undefined) {
    for (const entry of findTurn(memory, await memoryManager.getConversation(conversation)))
      ids.add(entry.id);
  }
  // The first words of a chat with Lumora name its file. Imports would fill a missing one again.
  return memoryManager.forgetEntries([...ids], {
    goesWhenEmpty: memory.type === 'lumora_global_conversation',
  });
}

/**
 * All records of the turn that a memory belongs to: the canvas keeps each turn as a whole, and its messages once more by
 * themselves, and imports have the messages only.
 */
function findTurn(memory: StoredEntry, conversation: readonly StoredEntry[]): StoredEntry[] {
  const isNear = (entry: StoredEntry) => Math.abs(timeOf(entry) - timeOf(memory)) < HOUR_MS;
  const near = conversation.filter(isNear);
  const distance = (entry: StoredEntry) => Math.abs(timeOf(entry) - timeOf(memory));
  const sharesText = (texts: ReadonlySet<string>) => (entry: StoredEntry) =>
    listTexts(entry).some((text) => texts.has(text));
  const texts = new Set(listTexts(memory));
  // Of a message that was sent twice, the turn that is nearest in time.
  const [messages = []] = groupMessages(near)
    .filter((turn) => turn.some(sharesText(texts)))
    .sort(([one], [other]) => distance(one!) - distance(other!));
  const [whole] = near
    .filter((entry) => readTurn(entry.content))
    .filter(sharesText(new Set([...texts, ...messages.flatMap(listTexts)])))
    .sort((one, other) => distance(one) - distance(other));
  return [memory, ...messages, ...(whole ? [whole] : [])];
}

/** How the messages of a record begin. */
function listTexts({ content }: StoredEntry): string[] {
  const { user, assistant } = readTurn(content) ?? { user: withoutTime(content), assistant: '' };
  return [user, assistant].map((text) => text.slice(0, START_LENGTH).trim()).filter(Boolean);
}
