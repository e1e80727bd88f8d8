import { createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { toLine } from '#shared/texts/to-line.js';
import { DAY_MS } from '#shared/values/durations.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { runAs } from '#store/privacy/audience.js';
import type { Deletion } from '#store/records/derived-memories.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import type { Keystone } from './keystone.js';
import { readIndex, updateIndex } from './keystone-index.js';
import { type OldWords, onOldWords } from './old-words.js';

type CopyServices = {
  memoryManager: Pick<MemoryManager, 'forgetEntries' | 'getConversation' | 'getMemories' | 'onDeleted'>;
  getKeystoneBaseDir: () => string;
};

/** Has the proposals go with the memories that they come from, and the memories with the keystones that they copy. */
export function forgetCopies({ memoryManager, getKeystoneBaseDir }: CopyServices): void {
  const baseDir = getKeystoneBaseDir();
  memoryManager.onDeleted((deletion) => runAs('user', () => forgetSources(deletion)));
  onOldWords(baseDir, (old) => runAs('user', () => forgetOldWords(old)));

  /** Approved keystones are the user's own, and stay without the words that they were proved by. */
  async function forgetSources({ conversations, ended = new Set(), lost = [] }: Deletion): Promise<void> {
    if (lost.length + ended.size === 0) return;
    const gone = new Set([...lost.map(({ id }) => id), ...ended]);
    const { pending = [], approved = [], deleted = [] } = await readIndex(baseDir);
    const waiting = [...pending, ...deleted];
    for (const id of new Set(waiting.flatMap(({ sourceIds = [] }) => sourceIds))) {
      // Of a conversation, each exchange may have been deleted by itself.
      if (conversations.has(id) && (await memoryManager.getConversation(id)).length === 0) gone.add(id);
    }
    const quoting = await findQuoting([...waiting, ...approved], lost);
    const isQuoting = ({ id }: Keystone) => quoting.has(id);
    const isGone = (keystone: Keystone) =>
      keystone.sourceIds?.some((id) => gone.has(id)) || isQuoting(keystone);
    if (!waiting.some(isGone) && !approved.some(isQuoting)) return;
    await updateIndex(baseDir, (index) => {
      index.pending = index.pending?.filter((keystone) => !isGone(keystone));
      // Those that were declined are told to models, so that they are not proposed again.
      index.deleted = index.deleted?.filter((keystone) => !isGone(keystone));
      for (const keystone of index.approved?.filter(isQuoting) ?? []) delete keystone.evidence;
    });
  }

  /** Searches would go on finding them, and insights tell of what the user has deleted. */
  async function forgetOldWords(old: readonly OldWords[]): Promise<void> {
    const { approved = [] } = await readIndex(baseDir);
    const standing = new Set(approved.map(({ content }) => content));
    const texts = new Set(old.flatMap(({ content }) => (standing.has(content) ? [] : content)));
    const deletedIds = new Set(old.flatMap(({ id, isDeleted }) => (isDeleted ? id : [])));
    const copies = await filterInSlices(
      await memoryManager.getMemories({ withDeleted: true }),
      ({ type, content, data }) =>
        (type === 'keystone' && texts.has(content)) ||
        (type === 'daily_insight' &&
          listOf(data?.sourceKeystoneIds).some((id) => deletedIds.has(String(id)))),
      { pauseMs: 0 },
    );
    if (copies.length > 0) await memoryManager.forgetEntries(copies.map(({ id }) => id));
  }
}

/** The ids of those that were proved by what stands in one of the memories. */
async function findQuoting(
  keystones: readonly Keystone[],
  memories: readonly StoredEntry[],
): Promise<ReadonlySet<string>> {
  const quotes = keystones.flatMap(({ id, evidence }) => {
    const quote = toLine(textOf(evidence?.quote));
    return quote ? { id, quote, dateMs: Date.parse(textOf(evidence?.date)) } : [];
  });
  const found = new Set<string>();
  if (quotes.length === 0) return found;
  const slices = createWorkSlices({ pauseMs: 0 });
  for (const memory of memories) {
    if (slices.isOver()) await slices.next();
    const text = toLine(memory.content);
    for (const { id, quote, dateMs } of quotes) {
      // The same few words may have been said on other days. In which time zone the day was told, nobody knows.
      const isOfAnotherDay = Math.abs(timeOf(memory) - dateMs) > 2 * DAY_MS;
      if (!isOfAnotherDay && text.includes(quote)) found.add(id);
    }
  }
  return found;
}
