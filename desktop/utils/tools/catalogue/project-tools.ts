/*
 * Lets a model look at the user's projects without changing them: it can list them, read what the
 * current one shares through its categories, and search the canvases of the others. No tool here
 * asks for a yes. All three depend on the project index that comes with the call, and the list and
 * the shared context pass on only chosen fields of it.
 */
import { createTextFilter } from '#shared/texts/fold-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { searchProjectGraphs } from '../../canvas/projects/project-graph-search.js';
import { readCount, readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { choice, describeParameters, integer, text } from './parameters.js';

export const projectTools: BuiltInTool[] = [
  {
    name: 'project-list',
    description: "Lists the user's projects.",
    parameters: describeParameters({ query: text() }),
    needsYes: false,
    run: listProjects,
  },
  {
    name: 'get_project_shared_context',
    description: 'Reads in full what this project shares with others, of which you were given summaries.',
    parameters: describeParameters({}),
    needsYes: false,
    run: readSharedContext,
  },
  {
    name: 'search_project_graphs',
    description:
      'Finds exact words on the canvases of other projects. For other wordings, search the memory.',
    parameters: describeParameters(
      {
        query: text(),
        scope: choice(['category', 'all'], 'all only if category gave nothing'),
        categoryId: text('If the project has several'),
        limit: integer(),
      },
      ['query'],
    ),
    needsYes: false,
    run: searchOtherProjects,
  },
];

/** Who has made projects of all imported chats has thousands: no model could read the whole list. */
async function listProjects(args: JsonRecord, { projectIndexUtils }: ToolCall) {
  const isWanted = createTextFilter(readText(args, 'query') ?? '');
  // The filter below makes a new array, so sorting leaves the loaded one in its order. The latest
  // opened comes first; a project without lastOpenedAt counts as an empty text and goes last.
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  return {
    projects: projects
      .filter(({ archived, name, description }) => !archived && isWanted(name, description))
      .sort((a, b) => (b.lastOpenedAt ?? '').localeCompare(a.lastOpenedAt ?? ''))
      .map(({ id, name, description, lastOpenedAt }) =>
        keepMarks({ id, name, description, lastOpenedAt }, { projectId: id }),
      ),
  };
}

/**
 * Any scope other than exactly "all" falls back to the narrower "category". Without a usable limit
 * 20 applies, and 50 is the most.
 */
async function searchOtherProjects(args: JsonRecord, call: ToolCall) {
  return searchProjectGraphs({
    query: requireText(args, 'query').trim(),
    scope: readText(args, 'scope') === 'all' ? 'all' : 'category',
    categoryId: readText(args, 'categoryId'),
    limit: readCount(args, 'limit', { fallback: 20, max: 50 }),
    currentProjectId: call.currentProjectId,
    excludeCurrentProject: true,
    projectIndexUtils: call.projectIndexUtils,
    memoryPath: call.resolvedPaths.memoryPath,
  });
}

/**
 * The project of the call goes before a projectId in the arguments, which counts only when the
 * call has none.
 */
async function readSharedContext(args: JsonRecord, call: ToolCall) {
  const projectId = call.currentProjectId ?? readText(args, 'projectId');
  const { projects, categories = [] } = await call.projectIndexUtils.loadProjectsIndex();
  const project = projects.find(({ id }) => id === projectId);
  // Also reached when there is no id at all, since no project matches undefined.
  if (!project) throw new Error(`No project in context for ${call.toolName}`);
  // A project without categories matches none and gets an empty list, not an error.
  return {
    categories: categories
      .filter(({ id }) => project.categories?.includes(id))
      .map(({ name, contextBlocks = [] }) => ({
        name,
        blocks: contextBlocks.map(({ title, content }) => ({ title, content })),
      })),
  };
}
