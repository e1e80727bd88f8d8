/*
 * Turns chosen conversations from a text of imported memories into projects, each with a graph of
 * its messages. Lines are first grouped by conversation, then each group is sorted by time and
 * written as a graph file and a project file. The new entries go back through the project index,
 * whose answer gives the folder names.
 */
import { join } from 'node:path';
import { writeJson } from '#base/files/write-atomic.js';
import { generateSafePathId } from '#base/paths/path-policy.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { addProjects, findFreeName, homeDataFolder, sanitizeProjectName } from '../projects-index.js';
import { createGraph, type Message } from './conversation-graph.js';
import { readMemoryLines } from './read-memory-lines.js';

type Conversation = { id: string; title: string; messages: Message[] };

/** Makes a project with a canvas of each chosen conversation. Answers the names of the projects' folders. */
export async function convertConversationsToProjects(
  text: string,
  selectedIds: readonly string[],
): Promise<string[]> {
  const conversations = groupMessages(text, new Set(selectedIds));
  const dataFolder = homeDataFolder();
  const projects = await addProjects(dataFolder, async (known) => {
    const added: ProjectEntry[] = [];
    for (const conversation of conversations) {
      try {
        // Those added in this run count as known too, so two conversations of the same title get
        // different folders.
        added.push(await createProject(dataFolder, conversation, [...known, ...added]));
      } catch (error) {
        // One that fails is left out, and the rest still become projects.
        console.error(`[CONVERTER] Could not convert ${conversation.id}: ${errorMessage(error)}`);
      }
    }
    return added;
  });
  console.log(`[CONVERTER] Created ${projects.length} projects`);
  return projects.map(({ name }) => name);
}

function groupMessages(text: string, selectedIds: ReadonlySet<string>): Conversation[] {
  const conversations = new Map<string, Conversation>();
  for (const { title = 'Untitled Conversation', content, ...line } of readMemoryLines(text, '[CONVERTER]')) {
    const id = line.conversationId;
    // A chosen conversation whose lines all lack content gets no group, and so no project.
    if (!selectedIds.has(id) || content === undefined) continue;
    const conversation = conversations.get(id) ?? { id, title, messages: [] };
    conversations.set(id, conversation);
    conversation.messages.push({ ...line, content });
  }
  return [...conversations.values()];
}

async function createProject(
  dataFolder: string,
  { id: conversationId, title, messages }: Conversation,
  known: readonly ProjectEntry[],
): Promise<ProjectEntry> {
  const folderName = findFreeName(sanitizeProjectName(title, '_'), (name) =>
    known.some((project) => project.folderName === name),
  );
  const now = new Date().toISOString();
  const graphId = generateSafePathId();
  const graph = { name: title, description: `Conversation flow: ${title}`, createdAt: now };
  // The graph comes first: if this write fails, no project file is left that names a graph which
  // does not exist.
  await writeJson(
    join(dataFolder, 'memories', 'flow', 'graphs', `${graphId}.json`),
    createGraph(graphId, graph, sortByTime(messages)),
  );
  const project = {
    id: generateSafePathId(),
    name: folderName,
    folderName,
    description: `Converted from conversation: ${title}`,
    primaryGraphId: graphId,
    createdAt: now,
    lastOpenedAt: now,
    conversationId,
    messageCount: messages.length,
  };
  await writeJson(join(dataFolder, 'projects', folderName, 'project.json'), project);
  return project;
}

/** A message without a time that can be read stays behind the one before it. */
function sortByTime(messages: readonly Message[]): Message[] {
  let lastTime = 0;
  const timed = messages.map((message) => {
    // NaN falls back to the time before it: 10, unreadable, 5 become 10, 10, 5, and sorting gives
    // the third message, the first, then the unreadable one. Before any readable time it is 0.
    lastTime = Date.parse(message.timestamp) || lastTime;
    return { message, time: lastTime };
  });
  // This relies on the sort being stable, as messages with equal times must keep their order.
  return timed.sort((a, b) => a.time - b.time).map(({ message }) => message);
}
