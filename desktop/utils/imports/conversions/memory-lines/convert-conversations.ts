/*
 * Turns chosen conversations into projects: their lines are grouped by id, sorted by time and
 * written as a graph of nodes and edges, followed by a project file that points to that graph. The
 * index of projects is opened for editing only after the memory file has been read to its end. All
 * projects are made within that one edit, one after the other, since each folder name depends on
 * the names already taken.
 */
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile } from '#base/files/json-file.js';
import { writeJson } from '#base/files/write-atomic.js';
import { generateSafePathId } from '#base/paths/path-policy.js';
import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { ensureUniqueFolderName } from '../../../canvas/projects/folder-names.js';
import { sanitizeProjectName, toUsableName } from '../project-folder-names.js';
import { createEdgesFromNodes, createNodesFromMessages } from './lumora-graph.js';
import { type MemoryLine, readMemoryLines } from './read-lines.js';

type Options = { dataRoot: string; debugLog: DebugLog };

type Conversation = { id: string; title: string; messages: MemoryLine[] };

/**
 * Makes a project of each chosen conversation of a memory file, in the data root, which no profile owns. Answers the
 * names of their folders.
 */
export async function convertConversationsToProjects(
  file: Buffer,
  selectedIds: readonly string[],
  { dataRoot, debugLog }: Options,
): Promise<string[]> {
  // An id that no line carries is passed over without an error and simply has no folder in the
  // answer.
  const conversations = await groupLines(readMemoryLines(file, debugLog), new Set(selectedIds));
  return openIndex(dataRoot).edit(async (index) => {
    const created: string[] = [];
    for (const conversation of conversations) {
      // A failure costs only this conversation: it is added neither to the index nor to the
      // answer, and the next one is tried.
      try {
        const project = await createProject(conversation, index.projects, dataRoot);
        // Added before the next round, so that `ensureUniqueFolderName` also sees the projects of
        // this run. Two conversations with the same title would otherwise ask for the same folder.
        index.projects.push(project);
        created.push(project.name);
      } catch {
        debugLog('[memory lines] a conversation could not be converted');
      }
    }
    return created;
  });
}

/** A list that cannot be read stays as it is: a new one in its place would hold only the new projects. */
function openIndex(dataRoot: string) {
  return createJsonFile<ProjectsIndex>({
    path: join(dataRoot, 'projects_index.json'),
    parse(value) {
      if (!isRecord(value) || !Array.isArray(value.projects)) throw new Error('Not a list of projects');
      // Other fields of the index are carried along, so that an edit does not drop them. The
      // entries of the list are not checked one by one.
      return { ...value, projects: value.projects };
    },
    empty: () => ({ projects: [] }),
    staysWhenLost: true,
  });
}

async function groupLines(
  lines: AsyncIterable<MemoryLine>,
  selectedIds: ReadonlySet<string>,
): Promise<Conversation[]> {
  const conversations = new Map<string, Conversation>();
  for await (const line of lines) {
    const { conversationId: id, title = 'Untitled Conversation', content } = line;
    if (!selectedIds.has(id)) continue;
    // The first line of an id settles the title, even when that line has no content.
    const conversation = conversations.get(id) ?? { id, title, messages: [] };
    conversations.set(id, conversation);
    // The conversation is already noted at this point, so a chosen one without any content still
    // becomes a project, with no messages.
    if (content !== undefined) conversation.messages.push(line);
  }
  return [...conversations.values()];
}

async function createProject(
  { id: conversationId, title, messages }: Conversation,
  projects: ProjectEntry[],
  dataRoot: string,
): Promise<ProjectEntry> {
  const folderName = ensureUniqueFolderName(toUsableName(sanitizeProjectName(title)), projects);
  const graphId = generateSafePathId();
  const now = new Date().toISOString();
  const nodes = createNodesFromMessages(sortByTime(messages));
  // The graph is written before the project file that names it in `primaryGraphId`. If this write
  // fails, no project file is left pointing to a missing graph.
  await writeJson(join(dataRoot, 'memories', 'flow', 'graphs', `${graphId}.json`), {
    id: graphId,
    name: title,
    description: `Conversation flow: ${title}`,
    createdAt: now,
    nodes,
    edges: createEdgesFromNodes(nodes),
    viewport: { x: 0, y: 0, zoom: 1 },
  });
  const project = {
    id: generateSafePathId(),
    name: folderName,
    description: `Converted from conversation: ${title}`,
    folderName,
    primaryGraphId: graphId,
    createdAt: now,
    lastOpenedAt: now,
    conversationId,
    messageCount: messages.length,
  };
  await writeJson(join(dataRoot, 'projects', folderName, 'project.json'), project);
  return project;
}

/** A message without a time that can be read stays behind the one before it. */
function sortByTime(messages: readonly MemoryLine[]): MemoryLine[] {
  // Messages before the first readable time keep this value and so stay at the front. Times of 5,
  // unreadable and 3 become 5, 5 and 3, which sorts to 3, 5 and then the unreadable one.
  let lastTime = Number.NEGATIVE_INFINITY;
  const timed = messages.map((message) => {
    const time = Date.parse(message.timestamp);
    lastTime = Number.isNaN(time) ? lastTime : time;
    return { message, time: lastTime };
  });
  // Compared and not subtracted, because two negative infinities would give NaN. The sort is
  // stable, which keeps messages of equal time in the order of the file.
  return timed.sort((a, b) => (a.time < b.time ? -1 : Number(a.time > b.time))).map(({ message }) => message);
}
