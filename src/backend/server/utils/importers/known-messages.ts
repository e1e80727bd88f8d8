import { readdir, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { createDeletedImports, type MessageMark, markMessage } from '#store/imports/deleted-imports.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { readShard } from '#store/shards/shard-reader.js';
import { withoutFileNames } from './attached-files.js';
import type { ImportedMessageMemory } from './importer-contract.js';

export type ConversationFiles = {
  /** Every file in the folder. */
  paths: Set<string>;
  /** The file of each conversation, by its id. */
  byConversation: Map<string, string>;
};

type Message = Pick<ImportedMessageMemory, 'content' | 'timestamp'> & { tags?: readonly string[] };

/**
 * What the folder that `path` lies in holds when an import begins, and what the user has deleted of it. Tells `noteStored`
 * of every record in it, and of its file.
 */
export async function readKnownMessages(
  path: string,
  { baseMemoryPath }: { baseMemoryPath: string },
  noteStored: (record: StoredEntry, file: string) => void,
) {
  const folder = dirname(path);
  /** When each text was said, by a digest of it and its conversation: the texts themselves would fill the memory. */
  const times = new Map<string, (number | null)[]>();
  const files: ConversationFiles = { paths: new Set(), byConversation: new Map() };
  const deleted = await createDeletedImports(baseMemoryPath).read();
  const goneIds = new Set(deleted.map(({ id }) => id));

  for (const name of await listFolder(folder)) {
    if (!name.endsWith('.jsonl')) continue;
    const file = join(folder, name);
    files.paths.add(file);
    // What cannot be read must not keep the user from importing.
    await readMessages(file).catch(() => {});
  }

  for (const mark of deleted) if (goneIds.has(mark.id)) note(mark);

  function note({ digest, second }: MessageMark): void {
    const known = times.get(digest);
    if (known) known.push(second);
    else times.set(digest, [second]);
  }

  async function readMessages(file: string): Promise<void> {
    const { records = [] } = (await readShard(file, undefined)) ?? {};
    // What a power cut has left of a new file: its name is as good as free.
    if (records.length === 0 && (await stat(file)).size === 0) files.paths.delete(file);
    for (const record of records) {
      noteStored(record, file);
      const conversationId = tagValue(record.tags, 'conversation:') ?? '';
      if (!files.byConversation.has(conversationId)) files.byConversation.set(conversationId, file);
      note(markMessage(record));
      // What lies in the archive, or has come back from there, answers for itself already.
      goneIds.delete(record.id);
    }
  }

  /**
   * Whether the message is known. Each stored one answers for a single message, so that two equal ones are both kept,
   * also when an import was stopped between them.
   */
  function take(message: Message): boolean {
    const words = withoutFileNames(message.content);
    return takeStored(message) || (words !== message.content && takeStored({ ...message, content: words }));
  }

  function takeStored(message: Message): boolean {
    const { digest, second } = markMessage(message);
    const known = times.get(digest);
    if (!known) return false;
    // Without a time in the export, the stored one has that of its import.
    const place = message.timestamp === undefined ? known.length - 1 : known.indexOf(second);
    if (place < 0) return false;
    known.splice(place, 1);
    return true;
  }

  return { files, take };
}

async function listFolder(folder: string): Promise<string[]> {
  try {
    return (await readdir(folder)).sort();
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}
