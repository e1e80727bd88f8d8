import type { NewMemory } from '../records/memory-writer.js';
import { removeEmptiedChats } from './emptied-chats.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
import { createNoteBackfills } from './backfill-notes.js';
import { dedupeConversationFiles } from './merge-conversations.js';
import { migrateLumoraKeystonesFile, migrateLumoraToKestrelbay } from './move-legacy-files.js';
import { separateChats } from './separate-chats.js';

type MigrationOptions = {
  core: StoreCore;
  addMemory: (memory: NewMemory) => Promise<unknown>;
};

const runs = new WeakMap<StoreCore, Promise<void>>();

/**
 * Brings a store of earlier versions into the current layout, once per process: the importers open the same store,
 * and two runs side by side would add the same notes twice.
 */
export function runStoreMigrations({ core, addMemory }: MigrationOptions): Promise<void> {
  const run = runs.get(core) ?? migrate({ core, addMemory });
  runs.set(core, run);
  return run;
}

async function migrate({ core, addMemory }: MigrationOptions): Promise<void> {
  const { basePath } = core;
  const backfills = createNoteBackfills({ core, addMemory });
  try {
    await migrateLumoraToKestrelbay(basePath);
  } catch (error) {
    storeLog.error('Phase 2 migration error:', error);
    return;
  }
  const steps = {
    ...backfills,
    dedupeConversationFiles: () => dedupeConversationFiles(basePath),
    removeEmptiedChats: () => removeEmptiedChats(basePath),
    separateChats: () => separateChats(basePath),
    migrateLumoraKeystonesFile: () => migrateLumoraKeystonesFile(basePath),
  };
  for (const [name, step] of Object.entries(steps)) {
    await step().catch((error) => storeLog.error(`${name} failed:`, error));
  }
  core.expectChanges();
}
