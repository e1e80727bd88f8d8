/*
 * Two tools answer from the projects index, which each run loads through the call: one lists the
 * projects, the other gathers the context blocks of the categories a project belongs to. Both copy
 * out named fields only, so whatever else the index holds stays out of the answer.
 */
import type { JsonRecord } from '../../../src/shared/records.js';
import { readText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { describeParameters } from './parameters.js';

export const projectTools: BuiltInTool[] = [
  {
    name: 'project-list',
    description: "Lists the user's projects.",
    parameters: describeParameters({}),
    run: listProjects,
  },
  {
    name: 'get_project_shared_context',
    description:
      'Reads the original texts that this project shares with the other projects of its categories, where you were only given summaries.',
    parameters: describeParameters({}),
    run: readSharedContext,
  },
];

async function listProjects(_args: JsonRecord, { projectIndexUtils }: ToolCall) {
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  // A project without the archived field counts as current and is listed.
  return {
    projects: projects
      .filter(({ archived }) => !archived)
      .map(({ id, name, description, lastOpenedAt }) => ({ id, name, description, lastOpenedAt })),
  };
}

async function readSharedContext(args: JsonRecord, call: ToolCall) {
  // The argument counts only when the call's own project is null or undefined.
  const projectId = call.currentProjectId ?? readText(args, 'projectId');
  const { projects, categories = [] } = await call.projectIndexUtils.loadProjectsIndex();
  // Archived projects are found here too, although the list leaves them out.
  const project = projects.find(({ id }) => id === projectId);
  if (!project) throw new Error(`No project in context for ${call.toolName}`);
  // Categories keep the order of the index: with a, b and c there, a project in c and a gets a,
  // then c. A project without categories gets an empty list, and a category without blocks stays,
  // with none.
  return {
    categories: categories
      .filter(({ id }) => project.categories?.includes(id))
      .map(({ name, contextBlocks = [] }) => ({
        name,
        blocks: contextBlocks.map(({ title, content }) => ({ title, content })),
      })),
  };
}
