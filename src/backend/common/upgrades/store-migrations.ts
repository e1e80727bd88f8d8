import { settleAllChatFiles } from '../records/deleted-chats.js';
import type { NewMemory } from '../records/memory-writer.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
import { createNoteBackfills } from './backfill-notes.js';
import { doOnce } from './done-steps.js';
import { removeEmptiedChats } from './emptied-chats.js';
import { removeLostCopies } from './lost-documents.js';
import { dedupeConversationFiles } from './merge-conversations.js';
import { migrateLumoraKeystonesFile, migrateLumoraToKestrelbay } from './move-legacy-files.js';
import { noteDeletions } from './note-deletions.js';
import { returnPictures } from './return-pictures.js';
import { returnTypedMessages } from './return-typed-messages.js';
import { separateChats } from './separate-chats.js';
import { settleSessionSummaries } from './settle-session-summaries.js';

type MigrationOptions = {
  core: StoreCore;
  addMemory: (memory: NewMemory) => Promise<unknown>;
  removeEmbeddings: (ids: string[]) => Promise<unknown>;
};

const runs = new WeakMap<StoreCore, Promise<void>>();

/**
 * Brings a store of earlier versions into the current layout, once per process: the importers open the same store,
 * and two runs side by side would add the same notes twice. Resolves as soon as every memory has its place: whoever changes or
 * deletes one before could miss it on its way, and would find it again afterwards.
 */
export function runStoreMigrations(options: MigrationOptions): Promise<void> {
  const run = runs.get(options.core) ?? placeMemories(options);
  runs.set(options.core, run);
  return run;
}

async function placeMemories(options: MigrationOptions): Promise<void> {
  const { core } = options;
  const { basePath } = core;
  try {
    await migrateLumoraToKestrelbay(basePath);
  } catch (error) {
    storeLog.error('Phase 2 migration error:', error);
    return;
  }
  await runSteps({
    dedupeConversationFiles: () => dedupeConversationFiles(basePath),
    separateChats: () => separateChats(basePath),
  });
  core.expectChanges();
  await runSteps(doOnce(core, { noteDeletions: () => noteDeletions(core) }));
  void migrateTheRest(options);
}

async function migrateTheRest({ core, addMemory, removeEmbeddings }: MigrationOptions): Promise<void> {
  const { basePath } = core;
  await runSteps({
    settleChatFiles: () => settleAllChatFiles(core),
    ...createNoteBackfills({ core, addMemory }),
    removeLostCopies: () => removeLostCopies(basePath),
    removeEmptiedChats: () => removeEmptiedChats(basePath),
    migrateLumoraKeystonesFile: () => migrateLumoraKeystonesFile(basePath),
    ...doOnce(core, {
      returnPictures: () => returnPictures(basePath),
      returnTypedMessages: () => returnTypedMessages({ core, removeEmbeddings }),
      settleSessionSummaries: () => settleSessionSummaries({ core, removeEmbeddings }),
    }),
  });
}

async function runSteps(steps: Record<string, () => Promise<void>>): Promise<void> {
  for (const [name, step] of Object.entries(steps)) {
    await step().catch((error) => storeLog.error(`${name} failed:`, error));
  }
}
