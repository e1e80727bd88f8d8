import { systemClock } from '#base/clock/clock.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { isSessionSummary, leaveOutFacts, readSessionFolder } from '#shared/imports/session-records.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { listOf } from '#shared/values/unknown-values.js';
import { isTalk, writeExchange } from '#store/exchanges/group-exchanges.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { newestFirst, type StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { BriefSections } from './brief-markdown.js';
import { listFolders } from './code-folder.js';
import type { ProjectFinder } from './find-project.js';
import { createNameFinder } from './names-in-texts.js';

type Services = Pick<RouteContext, 'memoryManager' | 'clock'>;

type Wanted = {
  /** The project that is asked about, as an agent may name it, and how texts name it. */
  asked: string;
  names: readonly string[];
  /** Where it is a project here; where none is asked about, the one that the user has opened last. */
  projectId?: string;
  finder: ProjectFinder;
};

const MAX_RECENT = 5;
const RECENT_DAYS = 7;
const MAX_LENGTH = 200;

/**
 * What there was in the last days, the newest first: of a session with a coding assistant what it was about, else what was
 * said in the project, or tells of it and was said in no other. What was said elsewhere is the user's life.
 */
export async function readRecentContext(
  { memoryManager, clock = systemClock }: Services,
  { asked, names, projectId, finder }: Wanted,
): Promise<BriefSections['recentContext']> {
  const options = {
    // Copies of keystones, which have a part of their own.
    excludeTypes: ['keystone'],
    timestamp_after: clock.now() - RECENT_DAYS * DAY_MS,
    max: Number.POSITIVE_INFINITY,
  };
  const all = (more = {}) => memoryManager.substringSearch('', { ...options, ...more });
  const named = names.map((text) => memoryManager.substringSearch(text, options));
  const [said, summaries, ...telling] = await Promise.all([
    projectId ? all({ projectId }) : [],
    // Of a worktree, or where the repository lay before, the path may name something else.
    all({ type: 'conversation_summary' }),
    ...named,
  ]);
  const isNamed = createNameFinder(names);
  const recent = [
    // All there is would also be what the application notes for itself.
    ...said.filter((entry) => isTalk(entry) || isSessionSummary(entry)),
    ...summaries.filter((entry) => readSessionFolder(entry)),
    ...(await filterInSlices(telling.flat(), ({ content }) => isNamed(content), { pauseMs: 0 })),
  ];
  const exchanges = await memoryManager.getExchanges();
  const seen = new Set<string>();
  // By their texts: what runs every night begins with the same words.
  const told = new Map<string, BriefSections['recentContext'][number]>();
  for (const entry of newestFirst([...new Set(recent)])) {
    if (told.size === MAX_RECENT) break;
    const session = tagValue(entry.tags, 'session:');
    const exchange = exchanges.find(entry);
    const key = session ?? exchange.id;
    if (seen.has(key)) continue;
    seen.add(key);
    const whole = session && (await memoryManager.getConversation(session)).find(isSessionSummary);
    const place = whole ? readPlace(whole) : exchange.records.map(readProject).find(Boolean);
    if (asked && place && !finder.isSame(await finder.findCode(place), asked)) continue;
    const record = whole || writeExchange(exchange);
    const summary = cutText(writeForModels(record, leaveOutFacts(record)), MAX_LENGTH);
    if (told.has(summary)) continue;
    told.set(summary, { type: record.type || 'memory', summary, timestamp: record.timestamp ?? null });
  }
  return [...told.values()];
}

function readPlace(summary: StoredEntry): string | undefined {
  const madeFrom = listOf(summary.data?.madeFrom).map(String);
  return listFolders({ projectId: readSessionFolder(summary), madeFrom })[0];
}

function readProject({ tags }: StoredEntry): string | undefined {
  const project = tagValue(tags, 'project:');
  return project === 'global' ? undefined : project;
}
