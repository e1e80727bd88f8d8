import type { NewMemory } from '../records/memory-writer.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
import { createNoteBackfills } from './backfill-notes.js';
import { doOnce } from './done-steps.js';
import { removeEmptiedChats } from './emptied-chats.js';
import { removeLostDocuments } from './lost-documents.js';
import { dedupeConversationFiles } from './merge-conversations.js';
import { migrateLumoraKeystonesFile, migrateLumoraToKestrelbay } from './move-legacy-files.js';
import { noteDeletions } from './note-deletions.js';
import { returnTypedMessages } from './return-typed-messages.js';
import { separateChats } from './separate-chats.js';

type MigrationOptions = {
  core: StoreCore;
  addMemory: (memory: NewMemory) => Promise<unknown>;
  removeEmbeddings: (ids: string[]) => Promise<unknown>;
};

const runs = new WeakMap<StoreCore, Promise<void>>();

/**
 * Brings a store of earlier versions into the current layout, once per process: the importers open the same store,
 * and two runs side by side would add the same notes twice.
 */
export function runStoreMigrations(options: MigrationOptions): Promise<void> {
  const run = runs.get(options.core) ?? migrate(options);
  runs.set(options.core, run);
  return run;
}

async function migrate({ core, addMemory, removeEmbeddings }: MigrationOptions): Promise<void> {
  const { basePath } = core;
  const backfills = createNoteBackfills({ core, addMemory });
  try {
    await migrateLumoraToKestrelbay(basePath);
  } catch (error) {
    storeLog.error('Phase 2 migration error:', error);
    return;
  }
  await runSteps({
    ...backfills,
    dedupeConversationFiles: () => dedupeConversationFiles(basePath),
    removeLostDocuments: () => removeLostDocuments(basePath),
    removeEmptiedChats: () => removeEmptiedChats(basePath),
    separateChats: () => separateChats(basePath),
    migrateLumoraKeystonesFile: () => migrateLumoraKeystonesFile(basePath),
  });
  core.expectChanges();
  await runSteps(
    doOnce(basePath, {
      returnTypedMessages: () => returnTypedMessages({ core, removeEmbeddings }),
      noteDeletions: () => noteDeletions(core),
    }),
  );
}

async function runSteps(steps: Record<string, () => Promise<void>>): Promise<void> {
  for (const [name, step] of Object.entries(steps)) {
    await step().catch((error) => storeLog.error(`${name} failed:`, error));
  }
}
