/*
 * Turns one imported conversation into a project: it reads the messages, picks a free folder name,
 * makes the workspace, copies the pictures, and writes the graph and the project file. The folder
 * name ties these together, as it is also the graph's id and file name. The entry joins the
 * projects index only after everything else has been written, so a failure on the way throws
 * before the new index is handed back.
 */
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { writeJson } from '#base/files/write-atomic.js';
import { generateSafePathId } from '#base/paths/path-policy.js';
import type { ConversionResult, ConvertedFile } from '#shared/imports/converter.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { losesLetters } from '#shared/texts/portable-name.js';
import { holdsGraphs } from '#store/graphs/graph-store.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { findFreeProjectName } from '../../../canvas/projects/free-project-name.js';
import type { ProjectIndexUtils } from '../../../canvas/projects/project-index-utils.js';
import { createProjectWorkspaces } from '../../../canvas/projects/project-workspaces.js';
import type { ResolvedPaths } from '../../../system/profiles/profile-storage.js';
import { sanitizeProjectNameEmbedded, toUsableName } from '../project-folder-names.js';
import { createEdgesFromNodesEmbedded, createNodesFromMessagesEmbedded } from './conversation-graph.js';
import { findLastMessageId } from './later-lines.js';
import { readConversation, type StoredConversation } from './read-conversation.js';
import { openStagedImages } from './staged-images.js';

type ConverterContext = {
  debugLog: DebugLog;
  memoryManager: Pick<MemoryManager, 'readGraphSaveTime'>;
  projectIndexUtils: Pick<ProjectIndexUtils, 'ensureUniqueFolderName' | 'updateProjectsIndex'>;
  resolvedPaths: Pick<ResolvedPaths, 'memoryPath' | 'projectsPath'>;
};

/** Makes a project of a conversation in the memory store, with a graph that shows it and can go on with it. */
export async function convertSingleFileToProjectEmbedded(
  file: ConvertedFile,
  context: ConverterContext,
): Promise<ConversionResult> {
  const { projectIndexUtils } = context;
  // Read before the index is touched, so a file that cannot be read fails without starting a
  // change there.
  const conversation = await readConversation(file, context);
  // All within one change of the index, so that no other project gets the same folder meanwhile.
  const { projects } = await projectIndexUtils.updateProjectsIndex(async (index) => {
    const project = await createProject(file, conversation, index.projects, context);
    return { ...index, projects: [...index.projects, project] };
  });
  // The callback has put the new entry at the end, so the last project is the one just made.
  const { id, folderName } = projects.at(-1)!;
  return {
    success: true,
    projectId: id,
    projectName: folderName!,
    graphId: folderName!,
    messageCount: conversation.messages.length,
    title: conversation.title,
  };
}

/** Creates everything but the entry in the index. */
async function createProject(
  { source, filename, isTitled }: ConvertedFile,
  { title, messages, stored }: StoredConversation,
  projects: ProjectEntry[],
  context: ConverterContext,
): Promise<ProjectEntry> {
  const {
    debugLog,
    resolvedPaths: { memoryPath, projectsPath },
  } = context;
  const folderName = await findFreeName(title, projects, context);
  // False for an untitled conversation; the name then comes from the folder or the raw title.
  const givenName = isTitled && nameConversation(title);
  const now = new Date().toISOString();
  const description = `Converted from ${source}: ${title}`;
  // The source, original file, message count and last message id are what a later import needs to
  // find the file again and tell which lines are new. The last id comes from the stored bytes
  // rather than the parsed messages, so it may belong to a message that is not shown.
  const project = {
    id: generateSafePathId(),
    name: givenName ? findFreeProjectName(givenName, projects) : nameByFolder(folderName, title),
    description,
    folderName,
    primaryGraphId: folderName,
    createdAt: now,
    lastOpenedAt: now,
    source,
    originalFile: filename,
    messageCount: messages.length,
    lastMessageId: findLastMessageId(stored),
  };
  const workspace = await createProjectWorkspaces({ projectsPath }).ensureProjectWorkspace(project);
  // The workspace reports failure as a result. Throwing here ends the index callback before it can
  // add an entry without a folder.
  if (!workspace.ok) throw new Error(workspace.error.message);

  const images = await openStagedImages({ source, memoryPath, workspacePath: workspace.path, debugLog });
  const nodes = await createNodesFromMessagesEmbedded(messages, {
    source,
    projectId: project.id,
    copyImage: images.copyToProject,
  });
  // Asked only after the nodes are made, because making them is what calls copyToProject.
  const drawnImages = images.listDrawn();
  const entry = { ...project, ...(drawnImages.length > 0 && { drawnImages }) };
  const graph = {
    id: folderName,
    name: title,
    description,
    createdAt: now,
    nodes,
    edges: createEdgesFromNodesEmbedded(nodes),
  };
  // The canvas looks for graphs in the folders of some sources only.
  const converted = `${source}/converted`;
  const graphFolder = holdsGraphs(converted) ? converted : 'flow/graphs';
  // The file name has to equal primaryGraphId, and it is also the name that findFreeName has
  // checked for an existing graph.
  await writeJson(join(memoryPath, graphFolder, `${folderName}.json`), graph);
  await writeJson(join(workspace.path, 'project.json'), entry);
  return entry;
}

/** Of a title in another script the folder's name has kept nothing that its owner would recognise. */
function nameByFolder(folderName: string, title: string): string {
  return losesLetters(title) ? title : folderName;
}

/** A name that no project has, nor any graph: those of removed projects stay. */
async function findFreeName(
  title: string,
  projects: Pick<ProjectEntry, 'id' | 'folderName'>[],
  { memoryManager, projectIndexUtils }: ConverterContext,
): Promise<string> {
  const base = toUsableName(sanitizeProjectNameEmbedded(title));
  // A copy, because names of leftover graphs are pushed onto it below. Pushed onto the index's own
  // list, those placeholders would be saved as projects.
  const taken = [...projects];
  // Each round rules out one more name. If no project has "Boat" but a graph of that name has a
  // save time, "Boat" counts as taken and the next round has to offer another name.
  for (;;) {
    const folderName = projectIndexUtils.ensureUniqueFolderName(base, taken);
    if ((await memoryManager.readGraphSaveTime(folderName)) === null) return folderName;
    taken.push({ id: '', folderName });
  }
}
