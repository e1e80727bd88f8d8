/*
 * Runs a scan as a background job that sends memories to a model in batches and stores the events
 * it finds as proposals. startScan claims the one shared `status` and returns at once; runAsJob
 * reports progress and the outcome, and `scan` walks through the candidates. For each batch,
 * findEvents asks the model and traces events to their memories, then the proposals are stored,
 * and last the memories are tagged as read. A batch that fails is counted as unread and left
 * untagged, so that a later scan can take it up.
 */
import { randomUUID } from 'node:crypto';
import { systemClock } from '#base/clock/clock.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { leaveOutDeleted } from '#desktop/memory/leave-out-deleted.js';
import type { RouteContext } from '#desktop/server/route-context.js';
import type { TimelineProposal, TimelineScanMode, TimelineScanStatus } from '#shared/profile/timeline.js';
import { cutText } from '#shared/texts/cut-text.js';
import { quotedWords } from '#shared/texts/quoted-words.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { listMarks } from '#store/privacy/marked-record.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { ErrandRun } from '../../../jobs/errands/errands.js';
import { isLocalModelId } from '../../../models/model-id/model-id.js';
import { isLastingFailure } from '../../../models/model-policy/no-text-error.js';
import { resolveFor } from '../../../models/model-policy/resolve-model.js';
import { createTimelineModel, type TimelineModelServices } from '../ask-timeline-model.js';
import { decodeEventFromMemory, isTimelineEvent } from '../event-memory.js';
import { type FoundEvent, readFoundEvents } from '../found-events.js';
import type { NewProposal, Proposals } from '../proposals.js';
import { gatherQuickSample, listUnscanned, SCANNED_TAG } from './scan-candidates.js';
import { SCAN_SYSTEM_PROMPT, writeMemories } from './scan-prompt.js';

export type MemoryScanServices = TimelineModelServices &
  Pick<RouteContext, 'clock' | 'debugLog' | 'errands' | 'jobHelpers' | 'memoryManager' | 'recordChange'>;

/** The errand and the type of the job. */
export const TIMELINE_SCAN = 'timeline-scan';

const SCAN_BATCH_SIZE = 30;
/** Models on this machine take in much less at a time. */
const LOCAL_BATCH_SIZE = 8;
/**
 * Applies when the settings hold no number.
 */
const DEFAULT_MIN_CONFIDENCE = 0.4;
const MAX_SOURCE_LENGTH = 500;
/** So much of a quotation tells from which memory it is. */
const QUOTATION_LENGTH = 30;

/** Searches memories for events of the user's life. One scan runs at a time, as a background job: a full one may take hours. */
export function createMemoryScan(services: MemoryScanServices, proposals: Proposals) {
  const { errands, settingsManager, memoryManager } = services;
  const { debugLog, recordChange, clock = systemClock } = services;
  const askModel = createTimelineModel(services);
  const status: TimelineScanStatus = {
    running: false,
    jobId: null,
    mode: null,
    processed: 0,
    total: 0,
    unreadCount: 0,
    proposalCount: 0,
    error: null,
    startedAt: null,
    finishedAt: null,
  };

  /** Answers the scan's id, or null while another one runs. */
  function startScan(mode: TimelineScanMode): string | null {
    // The check and the claim below happen without an await between them, so two calls in quick
    // succession cannot both start a scan.
    if (status.running) return null;
    const jobId = randomUUID();
    const startedAt = currentTime();
    Object.assign(status, { running: true, jobId, mode, startedAt, finishedAt: null, error: null });
    Object.assign(status, { processed: 0, total: 0, unreadCount: 0, proposalCount: 0 });
    const run = (errand: ErrandRun<TimelineScanStatus>) => runAsJob(mode, startedAt, errand);
    // Not awaited: the caller gets the id at once and follows the rest through getStatus. Errors
    // of the scan are caught in runAsJob and end up in `status.error`.
    void errands.run(TIMELINE_SCAN, run, { endsWithPart: true });
    return jobId;
  }

  /** The scan ends after the memories that a model reads just now. Answers whether one runs. */
  function stopScan(): boolean {
    errands.stop(TIMELINE_SCAN);
    return status.running;
  }

  /** Answers how it stands at its end, and why it has failed. */
  async function runAsJob(
    mode: TimelineScanMode,
    startedAt: string,
    { signal, report }: ErrandRun<TimelineScanStatus>,
  ): Promise<TimelineScanStatus> {
    const { jobHelpers } = services;
    const job = jobHelpers?.startExternalJob(TIMELINE_SCAN, { mode });
    // A stop can come from the errand or from the job list. It is asked for only between batches,
    // so a request to the model is not cut off.
    const isStopWanted = () => signal.aborted || job?.cancelRequested === true;
    const tellProgress = () => {
      const { processed, total, unreadCount, proposalCount } = status;
      // A copy, because `status` goes on changing during the scan.
      report({ ...status });
      const found = `${processed - unreadCount} of ${total} memories read, ${proposalCount} proposals`;
      jobHelpers?.setJobProgress(job, (processed / total) * 100, found);
    };
    try {
      await scan(mode, startedAt, { isStopWanted, tellProgress });
      // Reached after a wanted stop as well, since `scan` then returns without an error.
      jobHelpers?.completeExternalJob(job, { ...status });
    } catch (error) {
      debugLog('[Timeline] the scan failed');
      status.error = errorMessage(error);
      jobHelpers?.failExternalJob(job, error);
    }
    // Runs after success and failure alike; until `running` is false, startScan refuses every new
    // scan.
    Object.assign(status, { running: false, finishedAt: currentTime() });
    return { ...status };
  }

  async function scan(
    mode: TimelineScanMode,
    startedAt: string,
    { isStopWanted, tellProgress }: { isStopWanted: () => boolean; tellProgress: () => void },
  ): Promise<void> {
    const settings = settingsManager.getSettings();
    const memories = await memoryManager.getMemories();
    // Events already on the timeline, read once for the whole scan. What this scan finds is added
    // to the comparison batch by batch through `found`.
    const known = (await filterInSlices(memories, isTimelineEvent)).map(decodeEventFromMemory);
    const candidates = await (mode === 'quick'
      ? gatherQuickSample(memories, services)
      : listUnscanned(memories, services));
    status.total = candidates.length;
    tellProgress();

    const isLocal = isLocalModelId(resolveFor('timeline', settings));
    const batchSize = isLocal ? LOCAL_BATCH_SIZE : SCAN_BATCH_SIZE;
    const { timelineScanMinConfidence: wanted } = settings;
    const minConfidence = typeof wanted === 'number' ? wanted : DEFAULT_MIN_CONFIDENCE;
    const found: TimelineProposal[] = [];
    const failures: unknown[] = [];
    while (status.processed < candidates.length && !isStopWanted()) {
      const next = candidates.slice(status.processed, status.processed + batchSize);
      // The list was gathered at the start, and a long scan may come to memories that the user has
      // deleted since.
      const batch = await leaveOutDeleted(memoryManager, next);
      // Only a failure of findEvents is put aside, such as an answer without a list, and the scan
      // goes on with the next batch. Errors from storing proposals or tags end the whole scan.
      const events = await findEvents(batch, status.processed, minConfidence).catch((error: unknown) => {
        debugLog('[Timeline] memories could not be read by the model');
        failures.push(error);
      });
      if (events) {
        found.push(...(await proposals.addProposals(events, [...known, ...found])));
        status.proposalCount = found.length;
        // Only now: a memory that bears the tag is never read again.
        await memoryManager.addTagsBatch(batch.map(({ id }) => ({ id, tag: SCANNED_TAG })));
      } else status.unreadCount += next.length;
      // Counts the whole slice, with its deleted memories and after a failure too, because this
      // number is also the place where the next slice begins.
      status.processed += next.length;
      tellProgress();
      // A failure that lasts would meet every further batch as well.
      if (isLastingFailure(failures.at(-1))) break;
    }
    const isComplete = status.processed === candidates.length && failures.length === 0;
    if (mode === 'full' && isComplete) {
      // The start and not the end is stored, as memories written during the scan were not among
      // its candidates. A quick scan, which reads only a sample, leaves the setting alone.
      await settingsManager.changeSettings(() => ({ timelineScanLastRunAt: startedAt }));
    }
    // Failed means a lasting failure or not a single memory read. With 70 memories in batches of
    // 30, 30 and 10, a passing failure of the second leaves 30 of 70 unread: the scan ends without
    // an error, but as "ended early".
    const hasFailed =
      isLastingFailure(failures.at(-1)) || (failures.length > 0 && status.processed === status.unreadCount);
    // Proposals that were stored before a failure are worth a record, even though the error is
    // thrown below.
    if (found.length > 0 || !hasFailed) {
      const name = mode === 'quick' ? 'Quick scan' : 'Scan';
      const end = isComplete ? 'complete' : 'ended early';
      recordChange('timeline', `${name} ${end}: ${found.length} new proposals`);
    }
    if (hasFailed) throw failures.at(-1);
  }

  async function findEvents(
    batch: readonly StoredEntry[],
    start: number,
    minConfidence: number,
  ): Promise<NewProposal[]> {
    // When all of the batch was deleted, the model is not asked. The empty list still counts as
    // read, unlike a failure.
    if (batch.length === 0) return [];
    const prompt = writeMemories(batch, start);
    const answer = await askModel({ system: SCAN_SYSTEM_PROMPT, prompt });
    // Looked up again, because the user may delete a memory while the model is answering. An event
    // traced to such a memory is dropped, so that its text is not quoted in a new proposal.
    const remaining = await leaveOutDeleted(memoryManager, batch);
    return readFoundEvents(answer, minConfidence).flatMap((event) => {
      const source = findSource(event, batch);
      if (source && !remaining.includes(source)) return [];
      // Without a quotation, it may come from any of them.
      const marks = listMarks(source ? [source] : batch);
      // A source is named only when the quotation was found; otherwise id and content are null.
      return {
        ...event,
        sourceMemoryId: source?.id ?? null,
        ...(marks.length > 0 && { madeFrom: marks }),
        sourceMemoryContent: source ? cutText(source.content, MAX_SOURCE_LENGTH) : null,
      };
    });
  }

  function currentTime(): string {
    return new Date(clock.now()).toISOString();
  }

  // getStatus hands out the live object, not a copy.
  return { startScan, stopScan, getStatus: (): TimelineScanStatus => status };
}

/**
 * Finds the memory by the beginning of the quoted words, in the same written form that the model
 * was given. The first match wins; a rationale that gives a reason instead of a quotation usually
 * finds none.
 */
function findSource({ rationale }: FoundEvent, batch: readonly StoredEntry[]): StoredEntry | undefined {
  const quotation = quotedWords(rationale).slice(0, QUOTATION_LENGTH);
  return quotation
    ? batch.find((entry) => quotedWords(writeForModels(entry)).includes(quotation))
    : undefined;
}
