/*
 * Turns the store's memories into a SurfaceContext in two ways that share the same helpers. A
 * fresh build draws a pool from memories of every age and derives identity, preferences, hints and
 * working memory from it. An update starts from an earlier context, chooses the working memory
 * anew from what was known plus the newest entries, and merges in new hints. Both read the store
 * through one listing that leaves out archived entries, and both take the time from the injected
 * clock. No state is kept between calls: the caller holds the context and decides which of the two
 * to run.
 */
import type { Clock } from '#base/clock/clock.js';
import type { MemoryManager } from '../memory-manager.js';
import { isArchived, newestFirst, type StoredEntry } from '../records/memory-entry.js';
import { getCrossSectionalMemories } from './candidate-pool.js';
import { ageInDays, projectsOf } from './entry-facts.js';
import type {
  ConversationThread,
  ProjectSummary,
  SurfaceContext,
  SurfaceContextOptions,
} from './surface-context.js';
import { describeUser, extractUserPreferences } from './user-portrait.js';
import { extractContextHints, extractTopics, mergeContextHints } from './word-counts.js';
import { selectWorkingMemory } from './working-memory.js';

/**
 * The builder asks for no more than these members, so a plain object with the same shape can stand
 * in for the whole manager.
 */
export type SurfaceMemory = Pick<
  MemoryManager,
  | 'baseMemoryPath'
  | 'getMemories'
  | 'getIdentitySummary'
  | 'search'
  | 'addMemory'
  | 'getActiveProjects'
  | 'getConversationSummaries'
>;

const POOL_SIZE = 120;
const WORKING_MEMORY_SIZE = 20;
const RECENT_COUNT = 10;
const PROJECT_COUNT = 5;
const RECENT_TOOLS = ['memory-search', 'list-ingested-documents', 'project-list'];

/** Draws the picture from the store, and updates it at a fraction of the cost. */
export function createSurfaceContextBuilder({ memory, clock }: { memory: SurfaceMemory; clock: Clock }) {
  // ISO text, as in the stored timestamps, and from the injected clock, so that a test decides
  // what the present is.
  const now = () => new Date(clock.now()).toISOString();

  async function buildFreshSurfaceContext(options: SurfaceContextOptions): Promise<SurfaceContext> {
    // Without a random source the pool keeps its newest-first order, and the same store at the
    // same time gives the same pool.
    const random = options.randomizeSelection ? clock.random : undefined;
    const pool = getCrossSectionalMemories(await listMemories(), {
      limit: POOL_SIZE,
      nowMs: clock.now(),
      random,
    });
    const recentProjects = await getActiveProjectSummaries();
    // The summaries are sorted by latest activity, so the first is the current project; with no
    // projects it is undefined.
    const currentProject = recentProjects[0]?.id;
    // The awaits inside this object run from top to bottom. The statistics therefore list the
    // store only after the identity record may have been added.
    return {
      userProfile: {
        identity: await generateCondensedIdentity(pool),
        recentProjects,
        keyPreferences: extractUserPreferences(pool, now()),
        workingMemory: select(pool, currentProject, options),
      },
      activeSession: {
        currentProject,
        recentTools: RECENT_TOOLS,
        conversationThread: await getConversationThread(),
        contextHints: extractContextHints(pool),
      },
      metadata: { lastUpdated: now(), version: '1.0.0', memoryStats: await getMemoryStats() },
    };
  }

  /** Takes in what is new; the rest stays as it was. */
  async function updateExistingSurfaceContext(
    context: SurfaceContext,
    options: SurfaceContextOptions,
  ): Promise<SurfaceContext> {
    const { userProfile, activeSession, metadata } = context;
    const stored = await listMemories();
    const recent = newestFirst(stored).slice(0, RECENT_COUNT);
    // Taken from the store again: what the user has deleted or archived meanwhile must reach no prompt.
    const storedById = new Map(stored.map((entry) => [entry.id, entry]));
    // An id that the store no longer lists yields an empty array, which flatMap drops.
    const known = userProfile.workingMemory.flatMap(({ id }) => storedById.get(id) ?? []);
    // A Set compares objects, not ids. An entry that is both known and recent merges only because
    // both lists are drawn from `stored`, not from the copies in the old context.
    const memories = [...new Set([...known, ...recent])];
    const currentProject = (await getActiveProjectSummaries())[0]?.id;
    // Identity, key preferences, conversation thread and statistics are carried over by the
    // spreads. New objects are built, so the context passed in is not changed.
    return {
      userProfile: { ...userProfile, workingMemory: select(memories, currentProject, options) },
      activeSession: {
        ...activeSession,
        recentTools: RECENT_TOOLS,
        contextHints: mergeContextHints(activeSession.contextHints, extractContextHints(recent)),
      },
      metadata: { ...metadata, lastUpdated: now() },
    };
  }

  function select(
    memories: readonly StoredEntry[],
    currentProject: string | undefined,
    options: SurfaceContextOptions,
  ): StoredEntry[] {
    // The options are spread first, so the limit, time and project set here win over options of
    // the same name.
    return selectWorkingMemory(memories, {
      ...options,
      limit: WORKING_MEMORY_SIZE,
      nowMs: clock.now(),
      currentProject,
    });
  }

  async function listMemories(): Promise<StoredEntry[]> {
    return (await memory.getMemories()).filter((entry) => !isArchived(entry));
  }

  async function generateCondensedIdentity(pool: readonly StoredEntry[]): Promise<string> {
    const summary = await memory.getIdentitySummary();
    // An empty summary is never indexed; the description drawn from the pool stands in for it.
    if (!summary) return describeUser(pool);
    await ensureIdentityIndexed(summary);
    return summary;
  }

  async function ensureIdentityIndexed(summary: string): Promise<void> {
    try {
      // One hit of this type is enough to add nothing, which keeps repeated builds from piling up
      // identity records.
      const [known] = await memory.search('', { type: 'identity_profile', max: 1 });
      if (known) return;
      const tags = ['identity', 'profile', 'user_context', 'searchable'];
      await memory.addMemory({ type: 'identity_profile', content: summary, tags, timestamp: now() });
      console.error('[SurfaceContextManager] Identity summary indexed for search');
    } catch (error) {
      // The picture is complete without it.
      console.error('[SurfaceContextManager] Failed to index identity:', error);
    }
  }

  /** Newest activity first. */
  async function getActiveProjectSummaries(): Promise<ProjectSummary[]> {
    const projects = (await memory.getActiveProjects()).slice(0, PROJECT_COUNT);
    // A project without a date counts as active now and so sorts to the front.
    return projects
      .map(({ id, name, description, folder, last_updated }) => ({
        id,
        name,
        description,
        folder,
        lastActivity: last_updated ?? now(),
        memoryCount: 0,
        recentTopics: [],
      }))
      .sort((a, b) => Date.parse(b.lastActivity) - Date.parse(a.lastActivity));
  }

  async function getConversationThread(): Promise<ConversationThread | undefined> {
    // The last key in the object's own order counts as the latest conversation, so this relies on
    // the order in which the summaries were put in.
    const latest = Object.entries(await memory.getConversationSummaries()).at(-1);
    if (!latest) return undefined;
    const [id, summary] = latest;
    return { id, summary, lastUpdated: now(), keyTopics: extractTopics(summary) };
  }

  async function getMemoryStats(): Promise<SurfaceContext['metadata']['memoryStats']> {
    // Counts the whole unarchived store, not the pool. Projects are counted by the tags on
    // memories, so a project that no memory is tagged with adds nothing.
    const memories = await listMemories();
    return {
      totalEntries: memories.length,
      recentEntries: memories.filter((entry) => ageInDays(entry, clock.now()) < 7).length,
      projectCount: projectsOf(memories).length,
    };
  }

  return { buildFreshSurfaceContext, updateExistingSurfaceContext };
}
