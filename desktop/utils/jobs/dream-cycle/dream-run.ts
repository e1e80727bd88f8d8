import type { JsonRecord } from '#shared/values/unknown-values.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { JobRun } from '../registry/internal-jobs.js';

/** What the whole Dream Cycle uses of the server. */
export type DreamServices = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'debugLogPath'
  | 'KESTRELBAY_ROOT'
  | 'memoryManager'
  | 'notebookManager'
  | 'notificationStore'
  | 'resolvedPaths'
  | 'settingsManager'
  | 'writeMemo'
>;

/** One night, as its phases see it. */
export type DreamRun = JobRun &
  Pick<RouteContext, 'writeMemo'> & {
    options: DreamOptions;
    /** All memories as they were when the run began: what comes meanwhile waits for the next one. */
    memories: readonly StoredEntry[];
    /**
     * Hears of whatever a phase gets over. Once the disk has failed, no model is asked any more: what it says could not be
     * kept, and the next night would pay for the same again.
     */
    noteFailure(error: unknown): void;
    /** How the disk has failed, for the user. */
    describeLoss(): string | undefined;
  };

export type DreamOptions = ReturnType<typeof readDreamOptions>;

const DEFAULT_SCORE_THRESHOLD = 1;
const DEFAULT_BATCH_SIZE = 20;
const STARTED_BY_HAND: ReadonlySet<string> = new Set(['manual', 'audit-dry-run']);

export function readDreamOptions({ llmScoring, scoreThreshold, batchSize, dryRun, _trigger }: JsonRecord) {
  const threshold = Number(scoreThreshold ?? DEFAULT_SCORE_THRESHOLD);
  const size = Number(batchSize);
  const trigger = textOf(_trigger) || 'manual';
  return {
    isScoring: llmScoring !== false,
    /** Up to this score, from 1 to 5, a memory goes to the archive. */
    scoreThreshold: Number.isNaN(threshold) ? DEFAULT_SCORE_THRESHOLD : threshold,
    batchSize: Number.isInteger(size) && size > 0 ? size : DEFAULT_BATCH_SIZE,
    /** Changes no memory; the models are asked all the same. */
    isDryRun: Boolean(dryRun),
    trigger,
    /** Nobody waits for it, or has thought of what it costs. */
    isUnattended: !STARTED_BY_HAND.has(trigger),
  };
}
