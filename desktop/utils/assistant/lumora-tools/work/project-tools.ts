import type { RouteContext } from '#desktop/server/route-context.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { createTextFilter } from '#shared/texts/fold-text.js';
import { isSameName } from '#shared/texts/same-name.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { retitleConversation } from '../../../../memory/retitle-conversation.js';
import { describeParameters, flag, text } from '../../../tools/catalogue/parameters.js';
import { askToRewrite } from '../../../tools/consent/ask-to-rewrite.js';
import { askToTellOthers, joinQuestions } from '../../../tools/consent/ask-to-tell-others.js';
import { askIfLed } from '../../../tools/consent/outside-texts.js';
import { readText, requireText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import { readQuestion, type ToolFamily, type ToolTurn } from '../tool-types.js';
import { findProject, PROJECT_MANAGER, projectId } from './find-project.js';

type ProjectServices = Pick<RouteContext, 'memoryManager' | 'projectIndexUtils' | 'recordChange'>;

/** The assistant lists and edits projects. Only the user creates and deletes them. */
export function createProjectTools({
  memoryManager,
  projectIndexUtils,
  recordChange,
}: ProjectServices): ToolFamily {
  async function listProjects(args: JsonRecord) {
    const includeArchived = args.includeArchived === true;
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    // Who has made projects of all imported chats has thousands: no model could read the whole list.
    const isWanted = createTextFilter(readText(args, 'query'));
    const listed = projects
      .filter(
        ({ archived, name, description }) => (includeArchived || !archived) && isWanted(name, description),
      )
      .map(summarize);
    return { projects: listed, count: listed.length, includeArchived };
  }

  /** Coding assistants are told what a project is called and how it is described. */
  async function askToUpdate(args: JsonRecord, { conversation }: ToolTurn) {
    const { name, description } = args;
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const known = projects.find(({ id }) => id === readText(args, 'projectId'));
    if (!known) return null;
    const rewrite = askToRewrite(`the description of “${known.name}”`, [
      { before: known.description, after: description },
    ]);
    const texts = [name, description].map(textOf).filter((text) => text.trim());
    if (texts.length === 0) return rewrite;
    return joinQuestions(
      await askToTellOthers(memoryManager, {
        place: `what “${known.name}” is about`,
        text: texts.join('\n'),
        known: [readQuestion(conversation), known.name, known.description].join(' '),
        projectId: known.id,
      }),
      rewrite ??
        askIfLed({
          title: `Describe “${known.name}” in other words?`,
          message: `“${texts.join('”\n\n“')}”`,
          confirmLabel: 'Change it',
        }),
    );
  }

  async function updateProject(args: JsonRecord) {
    const id = requireText(args, 'projectId');
    const { projects } = await projectIndexUtils.updateProjectsIndex((index) => {
      const project = findProject(index, id);
      Object.assign(project, readChanges(args, project, index.projects));
      return index;
    });
    const { name, description = '', archived, primaryGraphId = '' } = findProject({ projects }, id);
    await retitleConversation(memoryManager, primaryGraphId, name);
    recordChange('projects', `Updated: ${name}`, id);
    const project = keepMarks({ id, name, description, archived: Boolean(archived) }, { projectId: id });
    return { success: true, project };
  }

  return {
    ...PROJECT_MANAGER,
    tools: [
      {
        name: 'list_projects',
        description:
          "Lists the user's projects: name, id, description, the id of the main canvas, whether it is archived or a favourite, and when it was last opened. Use it to find a project by its name before you do anything with it.",
        parameters: describeParameters({
          query: text('Only those whose name or description holds it'),
          includeArchived: flag('true for the archived ones as well; false when left out'),
        }),
        needsYes: false,
        run: listProjects,
      },
      {
        name: 'update_project',
        description:
          'Renames, describes, archives or restores a project. It changes only what you name. Creating and deleting projects stays with the user.',
        parameters: describeParameters(
          {
            projectId,
            name: text('The new name, which no other project has'),
            description: text('The new description; an empty text clears it'),
            archived: flag('true archives the project, false brings it back'),
          },
          ['projectId'],
        ),
        needsYes: askToUpdate,
        run: updateProject,
      },
    ],
  };
}

function summarize(project: ProjectEntry) {
  const description = {
    id: project.id,
    name: project.name,
    description: project.description ?? '',
    primaryGraphId: project.primaryGraphId,
    archived: Boolean(project.archived),
    lastTouchedAt: project.lastOpenedAt ?? null,
    favorite: Boolean(project.favorited),
  };
  return keepMarks(description, { projectId: project.id });
}

function readChanges(
  { name, description, archived }: JsonRecord,
  project: ProjectEntry,
  projects: ProjectEntry[],
): Partial<ProjectEntry> {
  const newName = typeof name === 'string' ? name.trim() : '';
  if (newName && projects.some((other) => other !== project && isSameName(other.name, newName))) {
    throw new ToolError(`A project with name '${newName}' already exists.`);
  }
  return {
    ...(newName && { name: newName }),
    ...(typeof description === 'string' && { description }),
    ...(typeof archived === 'boolean' && { archived }),
  };
}
