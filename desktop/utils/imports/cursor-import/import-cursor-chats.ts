/*
 * Runs one import pass: a reader answers for the editor's databases and the tracker, while this
 * side holds the memory store and decides whether a turn is added, rewritten or skipped. Control
 * goes from workspace to thread to turn, strictly one after another, because the reader remembers
 * only the workspace read last, and its calls for threads, prompts and tracking refer to that one.
 * The tracker must be open before any turns are read. A workspace or turn that fails is collected
 * as an error, and the pass goes on with the next.
 */
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import type {
  CursorImportError,
  CursorImportResult,
  CursorPassProgress,
  FinishedCursorImport,
} from '#shared/imports/cursor-database.js';
import { createLeftOut } from '#shared/imports/left-out.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { createDeletedFilter } from '#store/imports/deleted-imports.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { type CodingToolsReader, openCodingToolsReader } from '../coding-tools/coding-tools-reader.js';
import type { NewTurn, ReadTurns, ReadWorkspace, TurnMemory } from './cursor-reader.js';
import { createStoredTurns, hasGrown, toMemory } from './turn-memory.js';
import { buildWorkspaceLabel, resolveWorkspaceMeta } from './workspace-meta.js';

type ImportOptions = {
  memoryManager: Pick<
    MemoryManager,
    'addMemory' | 'getConversation' | 'getMemories' | 'readDeletedImports' | 'replaceMemory'
  >;
  debugLog: DebugLog;
  trackerPath: string;
  profileId?: string;
  /** See `TrackedProfile`. */
  sinceMs: number;
  onProgress?: (progress: CursorPassProgress) => void;
  /** Left out, all are imported. */
  allowedWorkspaceIds?: readonly string[];
  /** Asked before each turn. */
  shouldCancel?: () => boolean;
};

const NOTHING_READ = { workspaces: 0, imported: 0, skipped: 0 };
const MAX_ERRORS = 10;

/** Brings the chats of the Cursor editor into the memory store, each turn once. */
export async function importCursorChats(options: ImportOptions): Promise<CursorImportResult> {
  const reader = openCodingToolsReader();
  try {
    return await runPass(reader, options);
  } finally {
    // A failure to close is swallowed, so that it neither replaces the outcome of the pass nor
    // keeps the reader itself from being closed.
    await reader.call('closeCursor').catch(() => {});
    reader.close();
  }
}

async function runPass(reader: CodingToolsReader, options: ImportOptions): Promise<CursorImportResult> {
  const { allowedWorkspaceIds: allowed, onProgress, trackerPath, shouldCancel } = options;
  const loaded = await reader.call('loadReader');
  if (loaded.failure !== null) {
    const error = 'The SQLite reader is not available. It may not fit this version of the application.';
    return { ok: false, error, details: loaded.failure };
  }
  const cursor = await reader.call('openCursor');
  if (!cursor) {
    const message = 'No Cursor workspace storage detected on this machine. (No import was needed.)';
    return { ok: true, action: 'no-cursor-install', message, ...NOTHING_READ };
  }
  onProgress?.({ phase: 'discovering', root: cursor.root });
  const detected = cursor.workspaceIds.length;
  // No list selects everything, while an empty list selects nothing.
  const selected = cursor.workspaceIds.filter((id) => !allowed || allowed.includes(id));
  const counts = { detected, skippedByAllowlist: detected - selected.length };
  onProgress?.({
    phase: 'discovered',
    total: selected.length,
    totalDetected: detected,
    skippedByAllowlist: counts.skippedByAllowlist,
  });
  // Without a list, an empty selection goes on through the pass and ends as "up-to-date".
  if (allowed && selected.length === 0) {
    const message = describeNoneAllowed(detected);
    return { ok: true, action: 'no-allowed-workspaces', message, ...counts, ...NOTHING_READ };
  }

  const { memoryManager, sinceMs } = options;
  const memories = await memoryManager.getMemories({ withDeleted: true });
  const known = await filterInSlices(memories, ({ type }) => type === 'cursor_conversation');
  const deleted = await memoryManager.readDeletedImports();
  // Stored and deleted memories both count for the tracker; entries without an id drop out through
  // the empty list.
  const memoryIds = [...known, ...deleted].flatMap(({ id }) => id ?? []);
  await reader.call('openTracker', trackerPath, { memoryIds, sinceMs });
  const isDeleted = createDeletedFilter(deleted);
  // Entries without a thread cannot be looked up by conversation, so they are kept at hand and
  // matched by workspace in `store`.
  const prompts = known.filter(({ data }) => !data?.composerId);
  const importer = createWorkspaceImporter(reader, cursor.root, { ...options, isDeleted, prompts });
  for (const [place, workspaceId] of selected.entries()) {
    // A cancelled pass still saves the tracker and reports what it has done, with `ok` true and
    // `cancelled` set.
    if (shouldCancel?.()) break;
    onProgress?.({ phase: 'workspace', current: place + 1, total: selected.length, workspaceId });
    await importer.importWorkspace(workspaceId, { current: place + 1, total: selected.length });
  }
  await reader.call('saveTracker');
  const found = importer.summarize();
  onProgress?.({ phase: 'done', imported: found.imported, skipped: found.skipped, errors: found.errorCount });
  return {
    ok: true,
    action: found.imported > 0 ? 'imported' : 'up-to-date',
    workspaces: selected.length,
    ...counts,
    ...found,
    trackerPath,
    ...(shouldCancel?.() && { cancelled: true as const }),
  };
}

function describeNoneAllowed(detected: number): string {
  if (detected === 0) return 'No Cursor workspace storage detected on this machine.';
  const noun = detected === 1 ? 'workspace' : 'workspaces';
  return `Detected ${detected} Cursor ${noun}, but none are in your allowlist. Pick which to import in the Cursor panel.`;
}

function createWorkspaceImporter(
  reader: CodingToolsReader,
  root: string,
  options: ImportOptions & {
    isDeleted: ReturnType<typeof createDeletedFilter>;
    /** Those that the store has, of no chat. */
    prompts: readonly StoredEntry[];
  },
) {
  const {
    memoryManager,
    isDeleted,
    prompts,
    debugLog,
    profileId,
    onProgress,
    shouldCancel = () => false,
  } = options;
  const errors: CursorImportError[] = [];
  const threads = new Set<string>();
  const legacyWorkspaces: FinishedCursorImport['legacyWorkspaces'] = [];
  const leftOut = createLeftOut();
  let imported = 0;
  let skipped = 0;

  async function importWorkspace(
    workspaceId: string,
    { current, total }: { current: number; total: number },
  ) {
    try {
      const workspace = await reader.call('readWorkspace', workspaceId);
      // Counts the turns read, not just the new ones, so a workspace whose threads were all
      // imported earlier does not fall back to its prompts.
      let turnCount = 0;
      for (const [place, { composerId, name }] of workspace.threads.entries()) {
        // Returning rather than breaking also skips the prompts below, as the count may still be
        // zero only because the threads were cut short.
        if (shouldCancel()) return;
        if (!composerId) continue;
        onProgress?.({
          phase: 'composer',
          workspaceCurrent: current,
          workspaceTotal: total,
          workspaceId,
          composerCurrent: place + 1,
          composerTotal: workspace.threads.length,
          composerName: name,
        });
        // `place` is the index in the reader's own list of threads, so threads passed over above
        // must still be counted in it.
        const read = await reader.call('readThread', place);
        turnCount += read.count;
        await store(read, workspaceId, workspace);
      }
      if (turnCount === 0) await importPrompts(workspaceId, workspace);
    } catch (error) {
      debugLog('[cursor import] a workspace could not be read');
      // Worked out anew, since the failed read may not have delivered a label.
      const name = buildWorkspaceLabel(workspaceId, await resolveWorkspaceMeta(join(root, workspaceId)));
      errors.push({ workspace: workspaceId, name, error: errorMessage(error) });
    }
  }

  async function importPrompts(workspaceId: string, workspace: ReadWorkspace): Promise<void> {
    const read = await reader.call('readPrompts');
    if (read.count === 0) return;
    // Noted before storing, so the workspace is listed even when all its prompts turn out to be
    // known.
    legacyWorkspaces.push({
      id: workspaceId,
      name: workspace.label,
      rawPromptCount: read.rawPromptCount,
      dedupedPromptCount: read.dedupedPromptCount,
      turnCount: read.count,
    });
    await store(read, workspaceId, workspace);
  }

  async function store(
    { turns, count, pictures = 0 }: ReadTurns,
    workspaceId: string,
    workspace: ReadWorkspace,
  ) {
    // These are the turns that the reader held back as already imported. Of 10 read and 3 handed
    // over, 7 are skipped here, and `write` settles the other 3.
    skipped += count - turns.length;
    if (turns.length === 0) return;
    // A thread that has only gone on was told of before.
    if (turns.length === count && !turns.some(({ isKnown }) => isKnown))
      leftOut.note('pictures', { count: pictures });
    // `readThread` gives all turns of a thread the same id, so the first speaks for the rest.
    const composerId = turns[0]!.composerId;
    const findStored = createStoredTurns(
      composerId
        ? await memoryManager.getConversation(composerId)
        : prompts.filter(({ data }) => data?.workspaceId === workspaceId),
    );
    // Also takes turns that were skipped because the store has them, so the tracker learns of
    // them. Failed and deleted ones stay out.
    const done: TurnMemory[] = [];
    for (const turn of turns) {
      // Breaking rather than returning lets the turns written so far still reach the tracker.
      if (shouldCancel()) break;
      const memoryId = await write(turn);
      if (memoryId) done.push({ key: turn.key, role: turn.role, memoryId });
    }
    // What is not noted now is found in the store by the next import.
    await reader.call('trackTurns', done).catch(() => debugLog('[cursor import] the tracker was not saved'));

    /** Answers the id of the turn's memory, unless that was deleted or could not be stored. */
    async function write(turn: NewTurn): Promise<string | undefined> {
      try {
        const stored = findStored(turn);
        const memory = toMemory(turn, { workspaceId, profileId, ...workspace });
        // A turn with a memory is rewritten only if it has grown. One without is added only if the
        // tracker does not know it and it is not among the deleted; otherwise an import would
        // bring back what is gone from the store.
        if (stored ? !hasGrown(stored, turn) : turn.isKnown || isDeleted(memory)) {
          skipped += 1;
          return stored?.id;
        }
        if (stored) {
          const { id, timestamp = new Date().toISOString() } = stored;
          // The memory keeps its id and its stored time; only without one does it get the present
          // time.
          await memoryManager.replaceMemory(id, { content: turn.text, timestamp });
        }
        const { id } = stored ?? (await memoryManager.addMemory(memory));
        // Counts rewritten memories as well as added ones.
        imported += 1;
        if (turn.composerId) threads.add(turn.composerId);
        return id;
      } catch (error) {
        const { label: name } = workspace;
        const { turnIndex } = turn;
        // Caught for each turn, so one failure does not stop the rest of the thread.
        errors.push({ workspace: workspaceId, name, turnIndex, error: errorMessage(error) });
        return undefined;
      }
    }
  }

  return {
    importWorkspace,
    // A function, because the counts must be read after the last workspace. Of 25 errors the list
    // shows 10, while `errorCount` still says 25.
    summarize: () => ({
      imported,
      skipped,
      threadsTouched: threads.size,
      legacyWorkspaces,
      errors: errors.slice(0, MAX_ERRORS),
      errorCount: errors.length,
      ...leftOut.summarize(),
    }),
  };
}
