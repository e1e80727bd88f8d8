/*
 * Imports a batch of sessions in the background and keeps its progress in one state object that
 * events, job reports and `getState` share. `runImportBatch` resets that state and starts
 * `importAll`, which takes the sessions in order and carries on after a failed one. For each
 * session, `importSession` parses the file, drops what the user has deleted, compares the rest
 * with what is stored here and under related sessions, and adds the turns still lacking. The
 * tracker is written after the store, so a session broken off midway can be taken up again without
 * doubling its turns. `finish` closes the run, settles the job and notifies the user.
 */
import type {
  ClaudeCodeImportProgress,
  ClaudeCodeImportState,
  ClaudeCodeSession,
} from '#shared/imports/claude-code-import.js';
import { createLeftOut } from '#shared/imports/left-out.js';
import { isLeftVersion, LEFT_TAG } from '#shared/imports/left-version.js';
import { isSessionSummary, readPassingWords } from '#shared/imports/session-records.js';
import { countOf } from '#shared/texts/count-of.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { createDeletedFilter } from '#store/imports/deleted-imports.js';
import { runAs } from '#store/privacy/audience.js';
import { DELETED_TAG, isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../server/route-context.js';
import { findCodeOrigin } from '../../utils/agents/session-brief/code-folder.js';
import { buildSummary } from '../../utils/imports/claude-code-import/build-summary.js';
import type { ParsedSession } from '../../utils/imports/claude-code-import/parse-session.js';
import { removePasteMarks } from '../../utils/imports/claude-code-import/read-user-words.js';
import {
  type CodingToolsReader,
  openCodingToolsReader,
} from '../../utils/imports/coding-tools/coding-tools-reader.js';
import { readCloudConsent } from '../../utils/jobs/nightly/cloud-consent.js';
import type { BackgroundJob } from '../../utils/jobs/registry/background-job.js';
import { createEventListeners } from '../../utils/system/http/event-listeners.js';
import { embedNewMemories } from '../import-ingestion/run-as-job.js';
import type { ImportSource, ImportTracker } from './import-tracker.js';
import { observeSession } from './observe-session.js';
import {
  type DatedMemory,
  identifyTurn,
  identifyWords,
  readOrigin,
  sortTurns,
  toSummaryMemory,
  withoutDeleted,
} from './session-memories.js';

export type ImportRunContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'jobHelpers'
  | 'memoryManager'
  | 'notificationStore'
  | 'recordChange'
  | 'settingsManager'
  | 'writeMemo'
> & { tracker: ImportTracker };

export type SessionImport = ReturnType<typeof createSessionImport>;

/**
 * Counted in characters of the summary; one of exactly 200 is not observed.
 */
const MIN_OBSERVED_LENGTH = 200;

/** Imports sessions of the coding assistant one after another, in the background. One run at a time. */
export function createSessionImport(context: ImportRunContext) {
  const { debugLog, jobHelpers, memoryManager, notificationStore, recordChange, tracker } = context;
  const listeners = createEventListeners<ClaudeCodeImportProgress>();
  let state: ClaudeCodeImportState = {
    running: false,
    total: 0,
    completed: 0,
    unchanged: 0,
    currentSession: null,
    errors: [],
    startedAt: null,
    finishedAt: null,
  };

  // Replaced at the start of each run, so the sums in `getState` belong to the latest run alone.
  let leftOut = createLeftOut();

  /** False when a run is under way already. */
  function runImportBatch(sessions: ClaudeCodeSession[], source: ImportSource = 'manual'): boolean {
    // No await lies between this check and setting `running` below, so two calls cannot both get
    // through.
    if (state.running) return false;
    leftOut = createLeftOut();
    state = {
      running: true,
      total: sessions.length,
      completed: 0,
      unchanged: 0,
      currentSession: null,
      errors: [],
      startedAt: new Date().toISOString(),
      finishedAt: null,
    };
    const job = jobHelpers?.startExternalJob('import-claude-code', { sessionCount: sessions.length, source });
    // Not awaited: the caller gets its answer while the sessions are still being imported.
    // Progress and failures reach it through the listeners and `getState`.
    void importAll(sessions, source, job);
    return true;
  }

  async function importAll(sessions: ClaudeCodeSession[], source: ImportSource, job?: BackgroundJob) {
    const reader = openCodingToolsReader();
    for (const session of sessions) {
      // Looked at between sessions only, so the one under way is finished first. The null id keeps
      // the cancellation out of the count of failed sessions in `finish`.
      if (job?.cancelRequested) {
        state.errors.push({ sessionId: null, error: 'cancelled' });
        break;
      }
      const { sessionId, projectName } = session;
      state.currentSession = sessionId;
      listeners.send({ type: 'importing', sessionId, projectName, ...progress() });
      try {
        const messageCount = await importSession(session, source, reader);
        // Counted before the event is sent, so the numbers in it include this session. Failed
        // sessions count as well, or the progress would never reach the total.
        state.completed += 1;
        // Zero means that the session is empty or wholly deleted. It counts as completed but gets
        // no event or report of its own.
        if (messageCount === 0) continue;
        listeners.send({ type: 'completed', sessionId, projectName, messageCount, ...progress() });
        report(job, `Imported ${projectName || sessionId} (${messageCount} msgs)`);
      } catch (error) {
        const reason = errorMessage(error);
        state.errors.push({ sessionId, error: reason });
        state.completed += 1;
        // Without the note, unattended imports would try this one again and again before all others.
        await tracker
          .markSessionFailed(sessionId, { projectName, source })
          .catch(() => debugLog('[claude code import] a failure was not noted'));
        listeners.send({ type: 'error', sessionId, error: reason, ...progress() });
        report(job, `⚠ Error in ${sessionId}: ${reason}`);
      }
    }
    reader.close();
    finish(job);
  }

  /** Answers how many turns the session has. */
  async function importSession(
    session: ClaudeCodeSession,
    source: ImportSource,
    reader: CodingToolsReader,
  ): Promise<number> {
    const { sessionId, projectName, filePath } = session;
    // Without a last timestamp this is undefined, and the tracker notes the time of the import
    // instead.
    const saidUntil = session.lastTimestamp ?? undefined;
    const tracked = await tracker.read();
    const isThere = (await memoryManager.getConversation(sessionId)).length > 0;
    // Empty for a session new to this profile, and also for one imported again with nothing added.
    // If it was kept until 10:00 and now ends at 11:00, this is 10:00; if it still ends at 10:00,
    // this is empty and the session is treated like a first import.
    const knownUntil = tracked.isImported(session) ? '' : tracked.keptUntil(sessionId, isThere);
    const whole = await reader.call('parseSession', filePath);
    const { metadata, lineIds } = whole;
    if (whole.messages.length === 0) {
      await tracker.markSessionImported(sessionId, { projectName, source, saidUntil, skipped: true });
      return 0;
    }
    // Read anew for each session, so what the user deletes during a long run already counts for
    // the sessions after it.
    const isDeleted = createDeletedFilter(await memoryManager.readDeletedImports());
    const messages = withoutDeleted(whole.messages, isDeleted);
    if (messages.length === 0) {
      await forgetRemains(sessionId);
      await tracker.markSessionImported(sessionId, {
        projectName,
        source,
        saidUntil,
        firstLineId: lineIds[0],
      });
      state.unchanged += 1;
      return 0;
    }
    const parsed = { ...whole, messages };
    // A session that has only gone on was told of before.
    if (!knownUntil) leftOut.note('pictures', { count: parsed.pictures });
    const summary = buildSummary(messages, metadata);
    // Must be known before the turns and passing words are filtered below, as both are checked
    // against it.
    const isStored = await findRepeats(sessionId, lineIds);
    const said = sortTurns(session, parsed);
    await cleanRecords(sessionId);
    // Read after the cleaning, because the identities below must come from the cleaned text. With
    // the old text, turns already stored would be added again.
    const records = await memoryManager.getConversation(sessionId);
    const earlier = records.find(({ type }) => type === 'conversation_summary');
    const known = new Set(records.map(identifyTurn));
    // Of 40 turns, with 30 stored under this session and 4 others under a related one, 6 are left
    // to add.
    const turns = said.turns.filter((turn) => {
      const identity = identifyTurn(turn);
      return !known.has(identity) && !isStored(identity);
    });
    const passingWords = said.passingWords.filter(
      // Those that an earlier summary had kept were deleted with it.
      (words) => (earlier || words.timestamp > knownUntil) && !isStored(identifyWords(words)),
    );
    // A worktree is often gone by the next import.
    const origin = readOrigin(earlier) ?? (metadata.cwd ? await findCodeOrigin(metadata.cwd) : undefined);
    const summaryMemory = toSummaryMemory(session, parsed, { summary, source, origin, passingWords });
    // The user may have deleted the summary alone. It is then not stored again, while new turns
    // still are.
    const hasSummary = !isDeleted(summaryMemory);
    if (hasSummary) await storeSummary(summaryMemory, earlier);
    // A session without new turns still counts as imported when it gets its first summary here.
    if (turns.length === 0 && (earlier || !hasSummary)) state.unchanged += 1;
    // Gets the unfiltered session, and runs before the new turns are added, so it touches only
    // records that were there already.
    await noteVersions(sessionId, whole);
    for (const turn of turns) await memoryManager.addMemory(turn);
    // Marked only once all turns are stored. If storing fails before this, the next import still
    // finds the session due and skips the turns that `known` holds.
    await tracker.markSessionImported(sessionId, {
      projectName,
      source,
      saidUntil,
      firstLineId: lineIds[0],
    });
    const detail = `Imported: ${projectName} (${sessionId.slice(0, 8)}) - ${turns.length} messages`;
    recordChange('cc-import', detail);
    // A session that has gone on since its last import is not observed again.
    const isObserved = !knownUntil && summary.length > MIN_OBSERVED_LENGTH && mayObserve(source);
    if (isObserved) {
      const isTold = () => isToldToOthers(sessionId);
      // Comes after the marking: if it throws, the session is listed as an error of this run, but
      // the tracker keeps it as imported.
      await observeSession(context, { summary, sessionId, folder: origin?.projectId, isTold });
    }
    // All messages that are not deleted, not just the new ones, so an unchanged session also gets
    // its `completed` event.
    return messages.length;
  }

  /** Earlier versions left the summary of a session that the user has deleted. What lies in the archive can come back. */
  async function forgetRemains(sessionId: string): Promise<void> {
    const records = await memoryManager.getConversation(sessionId);
    // Turns are left alone here; only summaries outside the archive are forgotten.
    const remains = records.filter((entry) => isSessionSummary(entry) && !isArchived(entry));
    if (remains.length > 0) await memoryManager.forgetEntries(remains.map(({ id }) => id));
  }

  /** What is observed in a session is told to every assistant. */
  async function isToldToOthers(sessionId: string): Promise<boolean> {
    // Looks the session up as the outside audience: no records in that view means that it is not
    // told to others.
    return runAs('outside', async () => (await memoryManager.getConversation(sessionId)).length > 0);
  }

  /** With marks in them, records of earlier versions would not be known again. */
  async function cleanRecords(sessionId: string): Promise<void> {
    for (const { id, content, timestamp = '' } of await memoryManager.getConversation(sessionId)) {
      const clean = removePasteMarks(content);
      // Compared before trimming, so a record that merely has spaces at its ends is not rewritten.
      if (clean !== content) await memoryManager.replaceMemory(id, { content: clean.trim(), timestamp });
    }
  }

  /** What the user has taken back since the last import stays, and is read no more. */
  async function noteVersions(sessionId: string, { messages, leftMessages }: ParsedSession): Promise<void> {
    const [shown, left] = [messages, leftMessages].map(
      (said) => new Set(said.map(({ timestamp = '', ...words }) => identifyWords({ ...words, timestamp }))),
    );
    for (const record of await memoryManager.getConversation(sessionId)) {
      const { id, content, timestamp = '', tags = [] } = record;
      const turn = identifyTurn(record);
      // What is shown wins over what is left, so a turn found in both loses its mark. A record
      // found in neither, such as one whose lines are gone from the session, keeps the mark it
      // has.
      const isLeft = !shown!.has(turn) && (left!.has(turn) || isLeftVersion(record));
      if (isLeft === isLeftVersion(record)) continue;
      const newTags = isLeft ? [...tags, LEFT_TAG] : tags.filter((tag) => tag !== LEFT_TAG);
      await memoryManager.replaceMemory(id, { content, timestamp, newTags });
    }
  }

  /** A session has one summary, however often it goes on. */
  async function storeSummary(summary: DatedMemory, earlier: StoredEntry | undefined): Promise<void> {
    // The summary is rewritten when its text, the number of its passing words or its folder
    // differs. A new timestamp alone changes nothing.
    const told = ({ content, data }: Pick<StoredEntry, 'content' | 'data'>) =>
      [content, readPassingWords({ data }).length, data?.folder].join('\n');
    if (!earlier) await memoryManager.addMemory(summary);
    else if (told(earlier) !== told(summary)) {
      // Of a session that has gone on since it was deleted, only the new part is told.
      const newTags = earlier.tags?.includes(DELETED_TAG) ? summary.tags : undefined;
      await memoryManager.replaceMemory(earlier.id, { ...summary, newTags });
    }
  }

  /** A session that was resumed repeats what was said before, which an earlier import may have brought. */
  async function findRepeats(sessionId: string, lineIds: string[]): Promise<(turn: string) => boolean> {
    // If one session begins with line a1 and another repeats a1 before going on, importing the
    // second finds the first.
    const related = (await tracker.read()).findSessionsFrom(new Set(lineIds));
    // Its own id must go: otherwise the passing words in its earlier summary would count as
    // repeats and be lost from the new one.
    const others = related.filter((id) => id !== sessionId);
    const records = await Promise.all(others.map((id) => memoryManager.getConversation(id)));
    // Turns and passing words share one set, so a single check serves both filters in
    // `importSession`.
    const stored = new Set(
      records
        .flat()
        .flatMap((record) => [identifyTurn(record), ...readPassingWords(record).map(identifyWords)]),
    );
    return (turn) => stored.has(turn);
  }

  /** What nobody watches costs no money before the user has agreed. */
  function mayObserve(source: ImportSource): boolean {
    // A manual import goes ahead without asking for consent; an automatic one observes only when
    // none is still required.
    return source === 'manual' || !readCloudConsent(context.settingsManager.getSettings()).required;
  }

  function report(job: BackgroundJob | undefined, message: string): void {
    const { completed, total } = state;
    // Called from within the loop only, so the total is at least 1. With 3 of 12 done it reports
    // 25.
    jobHelpers?.setJobProgress(job, (completed / total) * 100, `${message} — ${completed}/${total}`);
  }

  function finish(job: BackgroundJob | undefined): void {
    const { completed, unchanged, total, errors } = state;
    // Set before `done` is sent, so a listener that asks for the state then finds the run over.
    // The numbers were taken out above and stay those of this run.
    state = { ...state, running: false, currentSession: null, finishedAt: new Date().toISOString() };
    listeners.send({ type: 'done', completed, total, errors: errors.length });
    const failedCount = errors.filter(({ sessionId }) => sessionId).length;
    // With 8 of 10 completed, 1 of them failed and 3 unchanged, 7 were imported and the message
    // says 4/10.
    const imported = completed - failedCount;
    // The job fails only when nothing was imported, as when it is cancelled before the first
    // session. With at least one success it completes and carries the number of errors.
    if (imported === 0 && errors.length > 0) jobHelpers?.failExternalJob(job, errors[0]!.error);
    else jobHelpers?.completeExternalJob(job, { completed, total, errors: errors.length });
    const failures = failedCount > 0 ? ` (${countOf(failedCount, 'error')})` : '';
    notificationStore.addNotification({
      type: 'import_done',
      title: imported === 0 && failedCount > 0 ? 'CC Import Failed' : 'CC Import Complete',
      message: `Imported ${imported - unchanged}/${total} ${total === 1 ? 'session' : 'sessions'}${failures}`,
      targetView: 'ingestion',
    });
    embedNewMemories(jobHelpers);
  }

  // A function, because `state` is replaced by each run and its numbers must be read at the moment
  // of sending.
  const progress = () => ({ completed: state.completed, total: state.total });

  return { runImportBatch, getState: () => ({ ...state, ...leftOut.summarize() }), listeners };
}
