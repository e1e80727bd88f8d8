/*
 * Searches the graphs of the projects for a query and returns one page of matches together with
 * totals. The project index decides which projects count, by scope, archive state and the current
 * project; their files then go to the store's workers in groups. Matches come back per file, get
 * their project's id and name, and are sorted together before the page is cut.
 */
import type { GraphSearchMatch, GraphSearchResult, GraphSearchScope } from '#shared/graph/graph-search.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { type GraphFile, listGraphFiles, readInGroups } from './project-graph-files.js';
import type { ProjectIndexOperations } from './project-index-utils.js';

export type GraphSearchOptions = {
  query: string;
  limit?: number;
  /** How many are passed over. */
  offset?: number;
  /** `category`: only projects of `categoryId` or, without one, of the current project's categories. */
  scope?: GraphSearchScope;
  categoryId?: string;
  currentProjectId?: string;
  excludeCurrentProject?: boolean;
  projectIndexUtils: Pick<ProjectIndexOperations, 'loadProjectsIndex'>;
  memoryPath: string;
};

export const MIN_QUERY_LENGTH = 2;
const DEFAULT_LIMIT = 50;

/** Finds the exact words in the flows of the projects, without regard to case. */
export async function searchProjectGraphs(options: GraphSearchOptions): Promise<GraphSearchResult> {
  const { query, limit = DEFAULT_LIMIT, offset = 0, scope = 'all', memoryPath } = options;
  const nothing = { results: [], totalScanned: 0, totalMatches: 0, scopedTo: scope, targetCategoryIds: [] };
  // Too short a query ends here, before the index or any folder is read.
  if (query.length < MIN_QUERY_LENGTH || !memoryPath) return nothing;

  const { projects } = await options.projectIndexUtils.loadProjectsIndex();
  const targetCategoryIds = scope === 'category' ? findCategories(projects, options) : [];
  if (scope === 'category' && targetCategoryIds.length === 0) return nothing;
  const isWanted = ({ id, archived, categories = [] }: ProjectEntry) =>
    !archived &&
    !(options.excludeCurrentProject && id === options.currentProjectId) &&
    (scope === 'all' || categories.some((category) => targetCategoryIds.includes(category)));

  const files = (await listGraphFiles(memoryPath, projects)).filter(({ project }) => isWanted(project));
  const matches = await searchFiles(files, query);
  matches.sort((a, b) => b.score - a.score || a.projectName.localeCompare(b.projectName));
  // The totals describe the whole search, not the page: with 120 matches, offset 100 and limit 50,
  // `results` holds 20 and `totalMatches` stays 120. A negative offset counts as 0.
  return {
    results: matches.slice(Math.max(0, offset), Math.max(0, offset) + limit),
    totalScanned: files.length,
    totalMatches: matches.length,
    scopedTo: scope,
    targetCategoryIds,
  };
}

function findCategories(
  projects: readonly ProjectEntry[],
  { categoryId, currentProjectId }: GraphSearchOptions,
): string[] {
  // A given category wins over those of the current project. An unknown project, or one without
  // categories, yields an empty list, and the search then ends without results.
  if (categoryId) return [categoryId];
  return projects.find(({ id }) => id === currentProjectId)?.categories ?? [];
}

async function searchFiles(files: readonly GraphFile[], query: string): Promise<GraphSearchMatch[]> {
  const matches = await readInGroups(
    files.map(({ path }) => path),
    (group) => runStoreJob('searchGraphs', [query, ...group]),
  );
  // `matches` holds one list per file in the order of `files`, so the position leads back to the
  // project.
  return files.flatMap(({ graphId, project }, place) => {
    const { id: projectId, name: projectName } = project;
    return matches[place]!.map((match) => ({ graphId, projectId, projectName, ...match }));
  });
}
