/*
 * Reads one imported file, picks a name that neither a listed project nor an existing graph uses,
 * and writes a graph and a project file under it. Reading and parsing come first, so a bad path or
 * a damaged file fails before the project list is involved. The rest happens in the callback of
 * `addProjects`, which supplies the known projects and takes back the new entry.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { writeJson } from '#base/files/write-atomic.js';
import { generateSafePathId, isSingleSegment, resolveWithinRoot } from '#base/paths/path-policy.js';
import { activeDataFolder, addProjects, findFreeName, sanitizeProjectName } from '../projects-index.js';
import { createGraph } from './conversation-graph.js';
import { type ConversationFile, parseJSONFile, parseJSONLFile } from './read-conversation-file.js';

/** Makes a project with a canvas of one imported file, which lies in `memories/<source>/<subfolder>`. */
export async function convertSingleFileToProject(source: string, subfolder: string, filename: string) {
  const dataFolder = activeDataFolder();
  const memoryFolder = join(dataFolder, 'memories');
  const { title, messages } = await readConversation(memoryFolder, [source, subfolder, filename]);
  const now = new Date().toISOString();
  const description = `Converted from ${source}: ${title}`;

  const [project] = await addProjects(dataFolder, async (known) => {
    const findGraph = (name: string) => join(memoryFolder, source, 'converted', `${name}.json`);
    // Graphs of removed projects stay, and must not be replaced either.
    const folderName = findFreeName(
      sanitizeProjectName(title, '-'),
      (name) => known.some((other) => other.folderName === name) || existsSync(findGraph(name)),
    );
    // The free name serves as project name, folder and graph id at once, which is why it must be
    // unused in both places. The readable title goes into the graph and the description.
    const entry = {
      id: generateSafePathId(),
      name: folderName,
      folderName,
      description,
      primaryGraphId: folderName,
      createdAt: now,
      lastOpenedAt: now,
      source,
      originalFile: filename,
      messageCount: messages.length,
    };
    const graph = createGraph(folderName, { name: title, description, createdAt: now }, messages);
    // Both files are written before the entry is handed back, so when a write fails, the callback
    // rejects instead of returning a project without its canvas.
    await writeJson(findGraph(folderName), graph);
    await writeJson(join(dataFolder, 'projects', folderName, 'project.json'), entry);
    return [entry];
  });
  return {
    success: true as const,
    projectId: project!.id,
    projectName: project!.name,
    graphId: project!.primaryGraphId!,
    messageCount: messages.length,
    title,
  };
}

async function readConversation(memoryFolder: string, names: string[]): Promise<ConversationFile> {
  // Shared by refused names and missing files, so the caller gets the same answer for both.
  const notFound = new Error(`Source file not found: ${join(memoryFolder, ...names)}`);
  const file = resolveWithinRoot(memoryFolder, names.join('/'));
  // Each name must be a single segment, since `../..` as a subfolder would otherwise lead out of
  // `memories` once the names are joined.
  if (!names.every(isSingleSegment) || !file.ok) throw notFound;
  const text = await readFile(file.path, 'utf8').catch((error) => {
    throw isMissing(error) ? notFound : error;
  });
  const filename = names.at(-1)!;
  const conversation = parseFile(text, filename);
  // An empty conversation is still converted; the size in the log helps to tell an empty file from
  // one in an unknown form.
  if (conversation.messages.length === 0) {
    const lineCount = text.split('\n').length;
    console.log(`[CONVERTER] No messages in ${filename}: ${text.length} characters, ${lineCount} lines`);
  }
  return conversation;
}

/**
 * The ending decides, in lower case only: `chat.JSON` is refused as unsupported.
 */
function parseFile(text: string, filename: string): ConversationFile {
  if (filename.endsWith('.jsonl')) return parseJSONLFile(text, filename);
  if (filename.endsWith('.json')) return parseJSONFile(text, filename);
  throw new Error(`Unsupported file type: ${filename}`);
}
