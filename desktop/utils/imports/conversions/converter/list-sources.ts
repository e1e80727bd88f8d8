import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import type { ConverterConversation, ConverterProvider } from '#shared/exports/converter.js';
import type { ProjectIndexUtils } from '../../../canvas/projects/project-index-utils.js';
import { summarizeConversationFile } from './summarize-file.js';

type ListingContext = {
  debugLog: DebugLog;
  projectIndexUtils: Pick<ProjectIndexUtils, 'loadProjectsIndex'>;
  resolvedPaths: { memoryPath: string };
};

// Reading them one by one would leave the disk waiting, and all at once would need too many open files.
const FILES_AT_ONCE = 16;

/** Every imported conversation in the memory store, by the folders of the services that it came from. */
export async function listConverterSources(context: ListingContext): Promise<ConverterProvider[]> {
  const { memoryPath } = context.resolvedPaths;
  const convertedFiles = await findConvertedFiles(context);
  const providers: ConverterProvider[] = [];
  for (const entry of await readdir(memoryPath, { withFileTypes: true })) {
    if (!entry.isDirectory()) continue;
    const folder = join(memoryPath, entry.name);
    const filenames = await listFiles(join(folder, 'imported'), '.jsonl');
    if (filenames.length === 0) continue;
    const conversations = await summarizeAll(join(folder, 'imported'), filenames);
    if (conversations.length === 0) continue;
    providers.push({
      name: entry.name,
      totalConversations: conversations.length,
      convertedCount: (await listFiles(join(folder, 'converted'), '.json')).length,
      conversations: conversations
        .map((conversation) => ({
          ...conversation,
          isConverted: convertedFiles.has(`${entry.name}/${conversation.filename}`),
        }))
        .sort((a, b) => b.messageCount - a.messageCount),
    });
  }
  return providers.sort((a, b) => b.totalConversations - a.totalConversations);
}

/** Those of which a project was made that still exists, as "ChatGPT/boat_knot.jsonl". */
async function findConvertedFiles({ debugLog, projectIndexUtils }: ListingContext): Promise<Set<string>> {
  try {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    return new Set(projects.map(({ source, originalFile }) => `${source}/${originalFile}`));
  } catch {
    debugLog('[converter] the list of projects cannot be read, so no conversation is marked as converted');
    return new Set();
  }
}

type Conversation = Omit<ConverterConversation, 'isConverted'>;

async function summarizeAll(folder: string, filenames: string[]): Promise<Conversation[]> {
  const conversations: (Conversation | null)[] = [];
  const remaining = filenames.entries();
  await Promise.all(
    Array.from({ length: FILES_AT_ONCE }, async () => {
      for (const [place, filename] of remaining) {
        const summary = await summarizeConversationFile(join(folder, filename), filename);
        conversations[place] = summary && { filename, ...summary };
      }
    }),
  );
  return conversations.filter((conversation) => conversation !== null);
}

/** Sorted by name. A folder that is missing or cannot be read counts as empty. */
async function listFiles(folder: string, ending: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  return names.filter((name) => name.endsWith(ending)).sort();
}
