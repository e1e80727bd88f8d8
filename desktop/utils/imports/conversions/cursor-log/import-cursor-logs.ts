/*
 * Copies logged turns into the memory store, workspace by workspace, and keeps a progress record
 * that callers can poll meanwhile. Each log is read from its saved offset; a record becomes a
 * turn, is checked against the deleted imports and is then stored. The offset is saved only after
 * the store has taken a turn, so a stop in between leads to a second offer and not to a loss. An
 * error ends the log it occurs in, while the other workspaces still get their turn.
 */
import { randomUUID } from 'node:crypto';
import { open } from 'node:fs/promises';
import type { DebugLog } from '#base/debug-log.js';
import type { CursorImportProgress } from '#shared/imports/cursor-import.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { createDeletedFilter } from '#store/imports/deleted-imports.js';
import { MemoryManager } from '#store/memory-manager.js';
import type { ResolvedPaths } from '../../../system/profiles/profile-storage.js';
import { readLog } from './read-log.js';
import { readTurn } from './read-turn.js';
import { findNewWorkspaces, getDefaultLogRoot, type LoggedWorkspace, saveOffset } from './workspaces.js';

type ImportOptions = {
  logRoot?: string;
  /** Offers every turn to the store again, which knows those that it has. */
  ignoreOffset?: boolean;
  /** Asked before each turn. */
  shouldCancel?: () => boolean;
};

export const IDLE_IMPORT: CursorImportProgress = {
  isRunning: false,
  processed: 0,
  total: 0,
  currentWorkspace: '',
  status: 'idle',
};

/** Brings what was said to models in the Cursor editor into the memory store, as a plug-in there has logged it. */
export function createCursorLogImport({ debugLog }: { debugLog: DebugLog }) {
  // Each change puts a new object here and leaves the old one alone, so `IDLE_IMPORT` can serve as
  // the start of every run.
  let progress = IDLE_IMPORT;

  /** Answers how many turns were stored. Rejects in the end when some could not be; the next import tries them again. */
  async function importCursorLogsEmbedded(
    { memoryPath }: Pick<ResolvedPaths, 'memoryPath'>,
    { logRoot = getDefaultLogRoot(), ignoreOffset = false, shouldCancel = () => false }: ImportOptions = {},
  ): Promise<number> {
    progress = { ...IDLE_IMPORT, isRunning: true, status: 'scanning' };
    const workspaces = await findNewWorkspaces(logRoot, { ignoreOffset, debugLog });
    if (!workspaces) {
      progress = { ...IDLE_IMPORT, status: 'not_found' };
      return 0;
    }
    const store = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
    // The list is read once per run. A turn on it is not stored, but the position still moves past
    // it.
    const isDeleted = createDeletedFilter(await store.readDeletedImports());
    progress = { ...progress, total: workspaces.length, status: 'importing' };
    const counts = { stored: 0, processed: 0 };
    const failures: unknown[] = [];
    for (const workspace of workspaces) {
      if (shouldCancel()) break;
      counts.processed += 1;
      const currentWorkspace = workspace.folderPath || workspace.id;
      progress = { ...progress, processed: counts.processed, currentWorkspace };
      const end = await importWorkspace(workspace);
      // Saved once more although stored turns save their own offset: notes and deleted turns at
      // the end of a log would otherwise be read again by the next import.
      if (!ignoreOffset) await saveOffset(workspace, end);
    }
    // Thrown only after the loop, so that one broken log does not keep the others from being
    // imported. The message names just the first failure.
    if (failures.length > 0) {
      throw new Error(`Not everything could be imported: ${errorMessage(failures[0])}`);
    }
    progress = { ...IDLE_IMPORT, processed: counts.processed, total: workspaces.length, status: 'completed' };
    return counts.stored;

    /** Answers up to where the log is done with. */
    async function importWorkspace(workspace: LoggedWorkspace): Promise<number> {
      // Moves only when a step is finished. If steps end at 120, 260 and 400 and storing the third
      // fails, 260 is returned, and the next import begins with the failed record.
      let position = workspace.start;
      // One try per workspace and run: `registerProject` swallows its errors, so this becomes true
      // even when the project could not be noted. A log without a stored turn registers no
      // project.
      let isRegistered = false;
      try {
        const file = await open(workspace.logPath);
        try {
          for await (const { record, end } of readLog(file.fd, workspace.start, debugLog)) {
            // Leaves before the position moves, so the record at hand is left for the next import.
            if (shouldCancel()) break;
            const turn = record && readTurn(record, workspace);
            if (turn && !isDeleted(turn)) {
              await store.addMemory(turn);
              counts.stored += 1;
              if (!isRegistered) await registerProject(workspace);
              isRegistered = true;
              // After a crash, the store could not tell turns without a time from new ones.
              if (!ignoreOffset) await saveOffset(workspace, end);
            }
            position = end;
          }
        } finally {
          // `readLog` reads through the descriptor of this handle, so it may close only once the
          // loop has ended, be it by its end, a cancel or an error.
          await file.close();
        }
      } catch (error) {
        debugLog('[cursor import] a log could not be imported to its end');
        failures.push(error);
      }
      return position;
    }

    async function registerProject({ id, folderPath, projectId }: LoggedWorkspace): Promise<void> {
      try {
        const projects = await store.getActiveProjects();
        // One match is enough: the folder, the workspace id or the name. A project that is already
        // known is left unchanged.
        const isKnown = projects.some(
          ({ folder, workspaceIds, name }) =>
            folder === folderPath || workspaceIds?.includes(id) || name === projectId,
        );
        if (isKnown) return;
        await store.upsertProject({
          id: randomUUID(),
          name: projectId,
          folder: folderPath,
          workspaceIds: [id],
          sources: ['cursor'],
        });
      } catch {
        debugLog('[cursor import] a project could not be noted; its turns are stored all the same');
      }
    }
  }

  return {
    importCursorLogsEmbedded,
    getCursorImportProgress: () => progress,
    setCursorImportProgress(next: CursorImportProgress): void {
      progress = next;
    },
  };
}
