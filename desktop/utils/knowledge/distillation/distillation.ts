/*
 * Groups embedded memories by their vectors, has a model summarize each group and saves the
 * summaries as notebook pages. A run goes from readUsable through kMeansClusters and findTopic to
 * savePage, in the background, and reports through the shared state object. Memories may be
 * deleted while models write, so a topic is checked after its summary and again before it is
 * saved. Stopping ends the search for topics, but those already found go on to the saving step.
 */
import { systemClock } from '#base/clock/clock.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { titleJobNotice } from '#shared/jobs/job-names.js';
import type { DistillationState } from '#shared/memory/distillation.js';
import { countOf } from '#shared/texts/count-of.js';
import { DAY_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { isImportedTalk } from '#store/imports/imported.js';
import { runAs } from '#store/privacy/audience.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { isAnyDeleted, leaveOutDeleted } from '../../../memory/leave-out-deleted.js';
import type { RouteContext } from '../../../server/route-context.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { readDistillationSettings } from './distillation-settings.js';
import { type Cluster, kMeansClusters } from './k-means.js';
import {
  MAX_MEMBERS,
  type SummaryServices,
  summarizeCluster,
  type TopicSummary,
} from './summarize-cluster.js';

export type DistillationServices = SummaryServices &
  Pick<
    RouteContext,
    'activeProfileId' | 'clock' | 'memoryManager' | 'notebookManager' | 'notificationStore' | 'recordChange'
  >;

/**
 * `content` is the text that writeForModels makes of the entry, while the length limits are
 * measured on the entry's own content.
 */
type EmbeddedMemory = { id: string; entry: StoredEntry; content: string; vector: Float32Array };
type MemoryCluster = Cluster<EmbeddedMemory>;
/**
 * `cluster` holds the members that were still there when the summary was made, and `memberCount`
 * counts them. `madeFrom` covers just those that listShown picks.
 */
type Topic = TopicSummary & { cluster: MemoryCluster; memberCount: number; madeFrom: string[] };

export const TOPIC_DOMAIN = 'Knowledge Base';

const MIN_LENGTH = 100;
/** Conversations with other services are mostly passing talk. */
const MIN_LENGTH_OF_IMPORTS = 500;
const MIN_MEMBERS = 3;
const MAX_SHARE_OF_IMPORTS = 0.8;
const MEMORIES_PER_CLUSTER = 10;
/** Each costs a call to a model. */
const MAX_CLUSTERS = 100;

/** Finds what the memories are about, and writes a notebook page on each topic. One run at a time. */
export function createDistillation(services: DistillationServices) {
  const { activeProfileId, memoryManager, notebookManager, notificationStore } = services;
  const { settingsManager, recordChange, debugLog, clock = systemClock } = services;
  // A start puts a new object here, and the run then changes that object in place.
  let state: DistillationState = {
    running: false,
    phase: null,
    totalClusters: 0,
    completedClusters: 0,
    startedAt: null,
    finishedAt: null,
    lastResult: null,
    error: null,
  };
  // An aborted controller cannot be reset, so each start makes a new one. A stop between runs
  // therefore does not touch the next run.
  let stopping = new AbortController();

  /** Answers false while another run goes on. This one goes on in the background. */
  function startDistillation(minMemories: number, maxClusters: number): boolean {
    // Nothing is awaited between this check and the setting of `running`, so two calls in a row
    // cannot both start.
    if (state.running) return false;
    state = {
      running: true,
      phase: 'clustering',
      totalClusters: 0,
      completedClusters: 0,
      startedAt: currentTime(),
      finishedAt: null,
      lastResult: null,
      error: null,
    };
    stopping = new AbortController();
    // Not awaited: run catches its failures and puts them into the state, where the caller can
    // find them.
    void run(minMemories, maxClusters);
    return true;
  }

  /** The topics that were found until then still get their pages. */
  function stopDistillation(): void {
    stopping.abort();
  }

  /** The run at the start of the application, if the user wants one and its time has come. */
  function runPeriodicDistillation(): void {
    const settings = readDistillationSettings(settingsManager.getSettings(), activeProfileId);
    const { enabled, intervalDays, minMemories, maxClusters, lastRunAt } = settings;
    // Without a known last run the sum stays -Infinity, so the run is due at once. With 30 days, a
    // run on 1 March makes the next one due on 31 March.
    const dueMs = (toPastTime(lastRunAt, clock) ?? -Infinity) + intervalDays * DAY_MS;
    if (!enabled) debugLog('[distillation] the periodic run is off');
    else if (clock.now() >= dueMs) startDistillation(minMemories, maxClusters);
  }

  async function run(minMemories: number, maxClusters: number): Promise<void> {
    try {
      const memories = await readUsable();
      // Too few memories is told in the state alone, without a notification. No time is stored
      // either, so the next periodic start tries again.
      if (memories.length < minMemories) {
        state.error = `Not enough embedded memories (${memories.length} < ${minMemories}). Run the embedding job first.`;
      } else await distill(memories, maxClusters);
    } catch (error) {
      state.error = errorMessage(error);
      notify('job_failed', titleJobNotice('distillation', 'Failed'), state.error);
    }
    // Reached after success and failure alike; otherwise `running` would stay true and block later
    // starts.
    Object.assign(state, { running: false, finishedAt: currentTime() });
  }

  async function readUsable(): Promise<EmbeddedMemory[]> {
    const [entries, vectors] = await Promise.all([
      // Outside assistants may read the pages.
      runAs('outside', () => memoryManager.getMemories()),
      memoryManager.getVectorIndex(),
    ]);
    // A map spares a search through the vectors for each memory.
    const vectorById = new Map(vectors.map(({ id, vector }) => [id, vector]));
    const usable = await filterInSlices(entries, (entry) => {
      const minLength = isImportedTalk(entry) ? MIN_LENGTH_OF_IMPORTS : MIN_LENGTH;
      // The limit itself is enough: 100 characters pass, 99 do not, and imported talk needs 500.
      const isLongEnough = entry.content.length >= minLength;
      return vectorById.has(entry.id) && !isArchived(entry) && isLongEnough;
    });
    // The filter has let through only entries with a vector, which is why the lookup can be
    // asserted here.
    return usable.map((entry) => ({
      id: entry.id,
      entry,
      content: writeForModels(entry),
      vector: vectorById.get(entry.id)!,
    }));
  }

  async function distill(memories: EmbeddedMemory[], maxClusters: number): Promise<void> {
    // About ten memories to a cluster, below both limits. With 42 memories and a maximum of 10
    // this is min(10, 100, 5), so 5.
    const count = Math.min(maxClusters, MAX_CLUSTERS, Math.ceil(memories.length / MEMORIES_PER_CLUSTER));
    const clusters = await kMeansClusters(memories, count);
    Object.assign(state, { phase: 'summarizing', totalClusters: clusters.length });
    const found: Topic[] = [];
    const { signal } = stopping;
    for (const cluster of clusters) {
      // Checked before each cluster, so a stop leads straight to the saving of what was found.
      if (signal.aborted) break;
      // A failure that does not come from a stop leaves the loop and ends the run before any page
      // is saved.
      const topic = await findTopic(cluster, signal);
      if (topic) found.push(topic);
      // Clusters without a topic count too, so the progress reaches the total.
      state.completedClusters += 1;
    }

    state.phase = 'saving';
    const topics: Topic[] = [];
    let pagesCreated = 0;
    // Later clusters took time to summarize, so an earlier topic may rest on a memory deleted
    // since. Such a topic is made anew, and here a failure costs just that topic. After a stop no
    // new summary is made, so it is dropped.
    for (const earlier of found) {
      const topic = (await isCurrent(earlier))
        ? earlier
        : await findTopic(earlier.cluster, signal).catch(() => undefined);
      if (!topic) continue;
      topics.push(topic);
      if (await savePage(topic)) pagesCreated += 1;
    }
    // Finding no topics is a valid result; finding some and saving none is a failure.
    if (topics.length > 0 && pagesCreated === 0) throw new Error('No topic page could be saved');
    const totalMemories = memories.length;
    state.lastResult = {
      topicCount: topics.length,
      totalMemories,
      pagesCreated,
      topics: topics.map(({ topic, memberCount, provider }) => ({ topic, memberCount, provider })),
    };
    // The time is stored and the change recorded for a stopped run as well; the check below holds
    // back just the notification.
    await rememberRun();
    recordChange('distillation', `${topics.length} topics from ${totalMemories} memories`);
    if (signal.aborted) return;
    const pages = countOf(pagesCreated, 'topic page');
    const problem = topics.find((topic) => topic.problem)?.problem;
    notify(
      'distillation_done',
      titleJobNotice('distillation', 'Complete'),
      `Created ${pages} from ${totalMemories} memories${problem ? `. Some are named by their words alone, since no model answered: ${problem}` : ''}`,
    );
  }

  /** Undefined where there is none, or no longer: the user goes on deleting while models write. */
  async function findTopic(cluster: MemoryCluster, signal: AbortSignal): Promise<Topic | undefined> {
    // Starts from what is left, since deletions may have gone on since the clusters were made.
    const members = await leaveOutDeleted(memoryManager, cluster.members);
    const importCount = members.filter(({ entry }) => isImportedTalk(entry)).length;
    // Of 10 members 8 may be imported, since 8 is not above 0.8 * 10; with 9 the cluster is passed
    // over.
    if (members.length < MIN_MEMBERS || importCount > MAX_SHARE_OF_IMPORTS * members.length) return undefined;
    const left = { ...cluster, members };
    // After a stop the error is swallowed and the summary is undefined; any other error goes on to
    // the caller.
    const summary = await summarizeCluster(left, withStop(services, signal)).catch((error) => {
      if (!signal.aborted) throw error;
    });
    // What came of a model that was stopped is no summary.
    if (!summary || signal.aborted) return undefined;
    const madeFrom = listMarks(listShown(left).map(({ entry }) => entry));
    const topic = { ...summary, cluster: left, memberCount: members.length, madeFrom };
    // If a shown memory was deleted during the call, the summary is thrown away and made again
    // from the members that remain. Once fewer than MIN_MEMBERS are left, the answer is undefined.
    return (await isCurrent(topic)) ? topic : findTopic(left, signal);
  }

  /** Whether all is still there that the model was shown. */
  async function isCurrent({ cluster }: Topic): Promise<boolean> {
    // A deleted member beyond the shown ones does not count, since nothing of it is in the
    // summary.
    return !(await isAnyDeleted(memoryManager, listShown(cluster)));
  }

  // Answers false instead of throwing, so that one page that fails does not keep the others from
  // being saved.
  async function savePage({ topic, summary, memberCount, provider, madeFrom }: Topic): Promise<boolean> {
    const origin = `*Distilled from ${memberCount} memories via ${provider}. Generated ${currentTime()}.*`;
    const content = `# ${topic}\n\n${summary}\n\n---\n${origin}`;
    try {
      // That of this run, whose memories these are; the settings may name the next one already.
      await notebookManager.createPage(activeProfileId, TOPIC_DOMAIN, null, topic, content, [], { madeFrom });
      return true;
    } catch {
      debugLog('[distillation] a topic page was not created');
      return false;
    }
  }

  async function rememberRun(): Promise<void> {
    const time = currentTime();
    try {
      // Other profiles keep their times; only the entry of this profile is replaced. The pages
      // exist by now, so a failure to save the time is logged and does not fail the run.
      await settingsManager.changeSettings(({ distillationRuns }) => ({
        distillationLastRunAt: time,
        distillationRuns: { ...distillationRuns, [activeProfileId]: time },
      }));
    } catch {
      debugLog('[distillation] the time of the run was not saved');
    }
  }

  function notify(type: string, title: string, message: string): void {
    notificationStore.addNotification({ type, title, message, targetView: 'context' });
  }

  function currentTime(): string {
    return new Date(clock.now()).toISOString();
  }

  // getState is a function because each start replaces the object; a plain property would go on
  // showing the first one.
  return { startDistillation, stopDistillation, runPeriodicDistillation, getState: () => state };
}

/**
 * findTopic takes the marks from this list and isCurrent checks it for deletions, so both go by
 * the same members.
 */
const listShown = ({ members }: MemoryCluster) => members.slice(0, MAX_MEMBERS);
