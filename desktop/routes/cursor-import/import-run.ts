/*
 * Runs one import of Cursor chats at a time and keeps the state that the status and progress
 * routes show. A run goes from the started state through the pass, whose progress goes to the
 * listeners and to the background job, to a final state and a closed stream. Errors of the pass
 * become a result with ok set to false, so callers may start a run without waiting for it. Job
 * helpers are optional, and without them the import works the same but cannot be cancelled.
 */
import { join } from 'node:path';
import { getDataFolders } from '#base/paths/data-root.js';
import type {
  CursorImportResult,
  CursorPassProgress,
  CursorRunProgress,
  CursorRunSource,
  CursorStatus,
  FinishedCursorImport,
} from '#shared/imports/cursor-database.js';
import { countOf } from '#shared/texts/count-of.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { textsOf } from '../../utils/imports/coding-tools/allowlists.js';
import { importCursorChats } from '../../utils/imports/cursor-import/import-cursor-chats.js';
import type { BackgroundJob } from '../../utils/jobs/registry/background-job.js';
import { createEventListeners } from '../../utils/system/http/event-listeners.js';
import { readProfile } from '../../utils/system/profiles/profile-metadata.js';
import { createProfileRegistry } from '../../utils/system/profiles/profile-registry.js';
import { embedNewMemories } from '../import-ingestion/run-as-job.js';

export type CursorRunContext = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'debugLog'
  | 'jobHelpers'
  | 'KESTRELBAY_ROOT'
  | 'memoryManager'
  | 'notificationStore'
  | 'recordChange'
  | 'settingsManager'
>;

type RunState = Pick<
  CursorStatus,
  'running' | 'startedAt' | 'finishedAt' | 'source' | 'progress' | 'lastResult' | 'lastError'
>;

/** Runs the import of the Cursor editor's chats, never two at a time, and tells everybody how it goes on. */
export function createCursorRun(context: CursorRunContext) {
  const { activeProfileId, debugLog, jobHelpers, memoryManager, notificationStore } = context;
  const { recordChange, settingsManager } = context;
  const trackerPath = join(getDataFolders(context.KESTRELBAY_ROOT).LOGS_DIR, 'cursor-import-tracker.json');
  const listeners = createEventListeners<CursorRunProgress>();
  // The object is replaced on each change and not altered, so a state that getState has handed out
  // stays as it was.
  let state: RunState = {
    running: false,
    startedAt: null,
    finishedAt: null,
    source: null,
    progress: null,
    lastResult: null,
    lastError: null,
  };

  function broadcastProgress(progress: CursorRunProgress): void {
    state = { ...state, progress };
    listeners.send(progress);
  }

  /** Never rejects: what went wrong is in the answer, and in the state. */
  async function runImport(source: CursorRunSource): Promise<CursorImportResult> {
    // Nothing is awaited between this check and setting running below, so two calls cannot both
    // get past it.
    if (state.running) return { ok: false, error: 'Import already in progress' };
    const startedAt = new Date().toISOString();
    state = {
      ...state,
      running: true,
      startedAt,
      finishedAt: null,
      source,
      lastResult: null,
      lastError: null,
    };
    broadcastProgress({ phase: 'starting', source });
    const job = jobHelpers?.startExternalJob('import-cursor-db', { source });
    // As runPass is async, even an error thrown while it reads the settings arrives here as a
    // rejection.
    const result = await runPass(job).catch((error): CursorImportResult => {
      const reason = errorMessage(error);
      debugLog('[cursor import] failed');
      state = { ...state, lastError: reason };
      broadcastProgress({ phase: 'error', error: reason });
      return { ok: false, error: reason };
    });
    if (result.ok) jobHelpers?.completeExternalJob(job, result);
    else jobHelpers?.failExternalJob(job, result.error);
    // The state is final before "done" is sent, so a client that asks for the status on that event
    // finds running false and the result in place. The streams are closed after the event, or it
    // would not reach them.
    state = { ...state, running: false, finishedAt: new Date().toISOString(), lastResult: result };
    broadcastProgress({ phase: 'done', result });
    listeners.endAll();
    if (result.ok && result.imported > 0) embedNewMemories(jobHelpers);
    return result;
  }

  async function runPass(job: BackgroundJob | undefined): Promise<CursorImportResult> {
    // Settings are read anew for each pass, so a changed workspace choice applies from the next
    // import on.
    const settings = settingsManager.getSettings();
    const result = await importCursorChats({
      memoryManager,
      debugLog,
      trackerPath,
      profileId: activeProfileId || settings.activeProfileId,
      sinceMs: findOwnSince(),
      allowedWorkspaceIds: textsOf(settings.cursorImportAllowedWorkspaces),
      shouldCancel: () => job?.cancelRequested ?? false,
      onProgress(progress) {
        broadcastProgress(progress);
        reportProgress(job, progress);
      },
    });
    if (result.ok && 'errorCount' in result) announce(result);
    return result;
  }

  /** With several people, nobody knows whom an import of earlier versions was for. */
  function findOwnSince(): number {
    const { PROFILES_ROOT } = getDataFolders(context.KESTRELBAY_ROOT);
    const registry = createProfileRegistry({ profilesRoot: PROFILES_ROOT });
    // An earlier note counts as this profile's own only if it is not older than the time returned.
    // Infinity is later than any date, so with several people no such note counts; with one
    // person, those since the profile's creation do.
    if (!registry.isOnlyPerson(activeProfileId)) return Number.POSITIVE_INFINITY;
    return Date.parse(readProfile(join(PROFILES_ROOT, activeProfileId), activeProfileId).createdAt);
  }

  function reportProgress(job: BackgroundJob | undefined, progress: CursorPassProgress): void {
    if (progress.phase !== 'composer') return;
    const { workspaceCurrent, workspaceTotal, composerCurrent, composerTotal, composerName } = progress;
    // Both counters start at 1 and name what is being read, not what is done. Chat 3 of 5 in
    // workspace 2 of 4 gives 1 + 2/5 = 1.4 workspaces, which is 35 percent. The value stays below
    // 100 even at the last chat.
    const done = workspaceCurrent - 1 + (composerCurrent - 1) / composerTotal;
    const title = composerName ? `: ${composerName}` : '';
    jobHelpers?.setJobProgress(
      job,
      (done / workspaceTotal) * 100,
      `Reading chat ${composerCurrent}/${composerTotal}${title}`,
    );
  }

  function announce({ imported, workspaces, legacyWorkspaces, errorCount }: FinishedCursorImport): void {
    if (imported > 0) {
      const detail = `Cursor: imported ${countOf(imported, 'new turn')} from ${countOf(workspaces, 'workspace')}`;
      recordChange('cursor-import', `${detail} (${state.source})`);
    }
    // A run that found nothing new and had no errors stays silent, so nightly runs do not fill the
    // notifications.
    if (imported === 0 && errorCount === 0) return;
    const parts: [number, string][] = [
      [imported, 'new turn'],
      [workspaces, 'workspace'],
      [legacyWorkspaces.length, 'legacy workspace'],
      [errorCount, 'error'],
    ];
    // With no new turns only errors can have led here, hence "Failed". Counts of zero are left out
    // of the message: 5 turns, 2 workspaces, 1 legacy workspace and no errors read "5 new turns ·
    // 2 workspaces · 1 legacy workspace".
    notificationStore.addNotification({
      type: 'import_done',
      targetView: 'ingestion',
      title: `Cursor Import ${imported > 0 ? 'Complete' : 'Failed'}${legacyWorkspaces.length > 0 ? ' (with caveats)' : ''}`,
      message: parts
        .filter(([number]) => number > 0)
        .map(([number, noun]) => countOf(number, noun))
        .join(' · '),
    });
  }

  return { runImport, getState: () => state, listeners, trackerPath };
}
