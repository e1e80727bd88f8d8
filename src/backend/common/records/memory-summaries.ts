import { tagValue } from '#shared/memory/tag-value.js';
import { orderByAge } from '#shared/values/recorded-times.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ToldCore } from '../privacy/told-records.js';
import { storeLog } from '../store-log.js';
import { type StoredEntry, timeOf } from './memory-entry.js';
import type { NewMemory } from './memory-writer.js';
import { parseRecord } from './parse-record.js';

/** What is known of a project, as the projects of the application and the importers describe it. */
export type ProjectRecord = {
  id: string;
  name: string;
  description?: string;
  folder?: string;
  workspaceIds?: string[];
  sources?: string[];
  last_updated?: string;
};

export type SummaryExtra = Pick<NewMemory, 'tags' | 'data' | 'projectId'>;

type SummaryOptions = {
  core: ToldCore;
  addMemory: (memory: NewMemory) => Promise<StoredEntry>;
};

/** Summaries that are kept as memories: every change adds a record, and the latest one counts. */
export function createMemorySummaries({ core, addMemory }: SummaryOptions) {
  async function getIdentitySummary(): Promise<string | null> {
    const summaries = await listOldestFirst('identity_profile');
    const latest = summaries.find((entry) => timeOf(entry) === timeOf(summaries.at(-1)!));
    return latest?.content ?? null;
  }

  async function updateIdentitySummary(summary: string): Promise<void> {
    const tags = ['identity', 'profile', 'user_context', 'searchable'];
    await addMemory({ type: 'identity_profile', content: summary, tags, timestamp: now() });
  }

  /** Title → summary, the latest last. Titles come back in lower case, with a space for every hyphen. */
  async function getConversationSummaries(): Promise<Record<string, string>> {
    const summaries = new Map<string, string>();
    for (const { tags, content } of await listOldestFirst('conversation_summary')) {
      const title = tagValue(tags, 'conversation:')?.replaceAll('-', ' ');
      if (title === undefined) continue;
      // A title that is only replaced would keep its former place.
      summaries.delete(title);
      summaries.set(title, content);
    }
    return Object.fromEntries(summaries);
  }

  async function updateConversationSummary(
    title: string,
    summary: string,
    { tags = [], data, projectId }: SummaryExtra = {},
  ): Promise<void> {
    const ownTags = ['conversation_summary', `conversation:${title.toLowerCase().replace(/\s+/g, '-')}`];
    await addMemory({
      type: 'conversation_summary',
      content: summary,
      tags: [...ownTags, ...tags.filter((tag) => tag && !ownTags.includes(tag))],
      timestamp: now(),
      data,
      projectId,
    });
  }

  async function getActiveProjects(): Promise<ProjectRecord[]> {
    const projects = new Map<unknown, JsonRecord>();
    for (const { id, content } of await listOldestFirst('project_metadata')) {
      const project = parseRecord(content);
      if (project) projects.set(project.id ?? id, project);
      else storeLog.warn('Failed to parse project metadata: not a JSON object');
    }
    // Only `upsertProject` writes this type of record.
    return [...projects.values()] as ProjectRecord[];
  }

  /** Registers a project once; a project that is known already stays as it is. */
  async function upsertProject(project: ProjectRecord): Promise<void> {
    const idTag = `project_id:${project.id}`;
    const records = await core.recent();
    if (records.find({ type: 'project_metadata', tags: [idTag] }).length > 0) {
      storeLog.info(`Skipping duplicate project metadata for ID: ${project.id}`);
      return;
    }
    const timestamp = now();
    const { last_updated, ...fields } = project;
    await addMemory({
      type: 'project_metadata',
      content: JSON.stringify({ ...fields, last_updated: timestamp }),
      tags: ['project', 'metadata', idTag],
      timestamp,
    });
  }

  /** How often each tag occurs, most frequent first: over all memories, or over the conversation summaries. */
  async function getTags(kind = 'memory'): Promise<{ tag: string; count: number }[]> {
    const records = await core.recent();
    const type = kind === 'memory' ? undefined : 'conversation_summary';
    const counts = new Map<string, number>();
    for (const tag of records.find({ type }).flatMap(({ tags }) => tags ?? [])) {
      counts.set(tag, (counts.get(tag) ?? 0) + 1);
    }
    return [...counts]
      .map(([tag, count]) => ({ tag, count }))
      .sort((a, b) => b.count - a.count || a.tag.localeCompare(b.tag));
  }

  async function listOldestFirst(type: string): Promise<StoredEntry[]> {
    return orderByAge((await core.recent()).find({ type }), timeOf, Date.now());
  }

  return {
    getIdentitySummary,
    updateIdentitySummary,
    getConversationSummaries,
    updateConversationSummary,
    getActiveProjects,
    upsertProject,
    getTags,
  };
}

const now = () => new Date().toISOString();
