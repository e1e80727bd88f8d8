/*
 * Runs a scan as a background errand: it samples the user's texts, has a model find keystones in
 * them, proposes these, tags the memories it read and finally stores the time of the scan. Shared
 * and private samples go through this separately, the shared ones first, and both draw on one
 * limit of proposals. A status object in the closure carries the progress and also serves as the
 * lock against a second scan. Tags and time are written late on purpose, so that a failed scan can
 * be repeated on what it did not finish.
 */
import { systemClock } from '#base/clock/clock.js';
import type { MinerStatus } from '#shared/memory/keystones.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import { errorMessage, isRecord, textOf } from '#shared/values/unknown-values.js';
import { pickTold, runAs } from '#store/privacy/audience.js';
import { pickMarks } from '#store/privacy/marked-record.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { ErrandRun } from '../../jobs/errands/errands.js';
import { requireModelList } from '../../models/model-output/parse-model-list.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { isCurrent, type Keystone } from '../keystones/keystone.js';
import { readIndex } from '../keystones/keystone-index.js';
import { listDeclined } from '../keystones/review-keystones.js';
import { createMinerModel, type MinerModelServices } from './ask-miner-model.js';
import { clampMaxProposals, isScanDue, readLastScan, readMinerLimits } from './last-scan.js';
import { findSources, readCategory, writeMinerPrompt, writeSamples } from './miner-prompt.js';
import { MINED_TAG } from './own-messages.js';
import { createSampler, type SampleItem, type SamplerServices } from './sample-texts.js';

/** The errand that a scan is. */
export const KEYSTONE_SCAN = 'keystone-miner';

export type KeystoneMinerServices = SamplerServices &
  MinerModelServices &
  Pick<
    RouteContext,
    'clock' | 'errands' | 'getKeystoneBaseDir' | 'notificationStore' | 'proposeKeystone' | 'recordChange'
  >;

type ScanOptions = { provider?: string; maxProposals?: number };

/**
 * One call of mine covers samples of one kind only, so isPrivate holds for all of them, and limit
 * is what the earlier call has left over.
 */
type MiningOptions = {
  isPrivate: boolean;
  limit: number;
  askModel: (question: { system: string; prompt: string }) => Promise<string>;
  reportProgress: (text: string) => void;
};

/** Proposes keystones that a model finds in what the user has said and written. One scan runs at a time. */
export function createKeystoneMiner(services: KeystoneMinerServices) {
  const { settingsManager, activeProfileId, getKeystoneBaseDir, proposeKeystone, debugLog } = services;
  const { errands, memoryManager, notificationStore, recordChange, clock = systemClock } = services;
  const sampleTexts = createSampler(services);
  // A single object, changed in place. getStatus hands out this very object, so whoever holds it
  // sees later changes. It starts empty with each miner; the time that decides whether a scan is
  // due comes from the settings instead.
  const status: MinerStatus = {
    scanning: false,
    jobId: null,
    progress: '',
    lastScanAt: null,
    lastScanResults: 0,
  };

  /** Answers the scan's id, or null while another one runs. It goes on in the background. */
  function startScan(options: ScanOptions = {}): string | null {
    // No await lies between this check and setting the flag, so two calls in quick succession
    // cannot both pass. The flag is cleared in the finally block of run.
    if (status.scanning) return null;
    const jobId = `miner_${clock.now().toString(36)}`;
    Object.assign(status, { scanning: true, jobId, progress: 'Starting scan...' });
    // The status tells why it has failed, and the errand tells the windows.
    errands.run<string, string>(KEYSTONE_SCAN, (errand) => run(options, errand)).catch(() => {});
    return jobId;
  }

  /** The scan at the start of the application, if the user wants one and its time has come. */
  function startDueScan(): void {
    const settings = settingsManager.getSettings();
    if (!settings.keystoneMinerEnabled) debugLog('[KeystoneMiner] the periodic scan is off');
    else if (isScanDue(settings, activeProfileId, clock)) startScan();
  }

  /** Answers what came of it, in words. */
  async function run(options: ScanOptions, errand: ErrandRun<string>): Promise<string> {
    // Stays 0 when the scan throws, and lastScanResults then says 0.
    let count = 0;
    try {
      count = await scan(options, errand);
      return status.progress;
    } catch (error) {
      status.progress = errand.signal.aborted ? 'Stopped' : `Error: ${errorMessage(error)}`;
      // Thrown again so that the errand ends as failed too; startScan swallows the rejection at
      // the very end.
      throw error;
    } finally {
      Object.assign(status, { scanning: false, lastScanAt: currentTime(), lastScanResults: count });
    }
  }

  async function scan(
    { provider, maxProposals }: ScanOptions,
    { signal, report }: ErrandRun<string>,
  ): Promise<number> {
    const askModel = createMinerModel(withStop(services, signal));
    const reportProgress = (text: string) => {
      status.progress = text;
      report(text);
    };
    const settings = settingsManager.getSettings();
    // What is said while the scan runs belongs to the next one.
    const startedAt = currentTime();
    // Without a usable past time for this profile, the sampler searches for telling texts instead
    // of going on with unread messages.
    const isFirstScan = toPastTime(readLastScan(settings, activeProfileId), clock) === undefined;
    const samples = await sampleTexts(isFirstScan, reportProgress);
    // This return skips rememberScan, so a profile without data stays due and its next scan still
    // counts as the first.
    if (samples.length === 0) {
      reportProgress('No data to analyze');
      return 0;
    }
    // A maxProposals of 0 or none falls back to the settings. The result lies between 1 and 20: a
    // request for 50 gives 20.
    const limit = clampMaxProposals(maxProposals || readMinerLimits(settings).maxProposals);
    let count = 0;
    try {
      // A question for each: in an answer, nobody could tell any more what comes from private things.
      for (const isPrivate of [false, true]) {
        const read = samples.filter((sample) => sample.isPrivate === isPrivate);
        // With a limit of 5 and 3 shared proposals added, the private question may bring 2 more.
        // If the shared ones use up the limit, the private samples are not sent, and their
        // memories stay untagged for a later scan.
        if (read.length > 0 && count < limit)
          count += await mine(read, {
            isPrivate,
            limit: limit - count,
            reportProgress,
            askModel: (question) => askModel({ ...question, provider }),
          });
      }
    } finally {
      // Also when the second question has failed.
      if (count > 0) {
        recordChange('keystones', `Miner: ${count} proposals`);
        notify(count);
      }
    }
    reportProgress(`Complete: ${count} proposal(s) found`);
    // Reached only when no question has failed. After an error the stored time stays the old one,
    // so the periodic scan remains due.
    await rememberScan(startedAt, count);
    return count;
  }

  async function mine(
    samples: SampleItem[],
    { isPrivate, limit, askModel, reportProgress }: MiningOptions,
  ): Promise<number> {
    reportProgress('Loading existing keystones...');
    const baseDir = getKeystoneBaseDir();
    const index = await readIndex(baseDir);
    const { approved = [], pending = [] } = index;
    // The keystones quoted in the prompt are picked for the same audience as the samples:
    // 'outside' for the shared ones, 'user' for the private ones.
    const pick = (keystones: Keystone[]) =>
      runAs(isPrivate ? 'user' : 'outside', () => pickTold(baseDir, keystones));
    const known = await pick([...approved.filter(isCurrent), ...pending]);
    const declined = await pick(listDeclined(index, clock.now()));
    reportProgress('Analyzing with LLM...');
    const answer = await askModel({
      system: writeMinerPrompt({ known, declined }, limit),
      prompt: writeSamples(samples),
    });
    reportProgress('Processing proposals...');
    const elements = requireModelList(answer);
    // The cut comes before propose sorts anything out, so a skipped or already known element uses
    // up a place: with a limit of 2 and four elements, the last two are dropped even if the first
    // is blank.
    const count = await propose(elements.slice(0, limit), samples, isPrivate);
    // Only now: what bears the tag is never read again.
    await memoryManager.addTagsBatch(
      samples.flatMap(({ memoryId: id }) => (id ? { id, tag: MINED_TAG } : [])),
    );
    return count;
  }

  async function propose(
    elements: unknown[],
    samples: readonly SampleItem[],
    isPrivate: boolean,
  ): Promise<number> {
    let count = 0;
    for (const element of elements) {
      if (!isRecord(element) || !textOf(element.content).trim()) continue;
      const { content, category, confidence, importance, sources } = element;
      // The model's numbers count from 1, as in the prompt. Of three samples, sources [2, 9] gives
      // the second alone; if no number fits, all samples count as sources, and the proposal takes
      // on the marks and memory ids of all of them.
      const found = findSources(sources, samples);
      // Notebook samples have no memoryId and drop out here.
      const sourceIds = found.flatMap(({ memoryId }) => memoryId ?? []);
      // The user may have deleted one while the model was thinking.
      const memories = await Promise.all(sourceIds.map((id) => memoryManager.getMemory(id)));
      // A single missing memory is enough to drop the proposal, as its content may rest on the
      // deleted text.
      if (memories.some((memory) => !memory)) continue;
      const added = await proposeKeystone({
        content,
        category: readCategory(category),
        source: 'miner',
        confidence,
        importance,
        madeFrom: pickMarks(found.flatMap(({ marks }) => marks)),
        sourceIds,
        ...(isPrivate && { sensitivity: 'high' }),
      });
      // Only accepted proposals count, so known ones don't reduce what is left for the private
      // question.
      if (added) count += 1;
    }
    return count;
  }

  async function rememberScan(time: string, count: number): Promise<void> {
    try {
      // The update builds on the settings it is given, so the times of other profiles are kept. A
      // failure to save is only logged, because the proposals have already been made.
      await settingsManager.changeSettings(({ keystoneMinerScans }) => ({
        keystoneMinerLastScanAt: time,
        keystoneMinerLastResults: count,
        keystoneMinerScans: { ...keystoneMinerScans, [activeProfileId]: time },
      }));
    } catch {
      debugLog('[KeystoneMiner] the time of the scan was not saved');
    }
  }

  function notify(count: number): void {
    notificationStore.addNotification({
      type: 'keystone_mined',
      title: 'Keystone Mining Complete',
      message: `Found ${count} new keystone proposal${count > 1 ? 's' : ''} to review`,
      targetView: 'keystones',
    });
  }

  function currentTime(): string {
    return new Date(clock.now()).toISOString();
  }

  return { startScan, startDueScan, getStatus: (): MinerStatus => status };
}
