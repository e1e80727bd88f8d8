import { join } from 'node:path';
import { readFolderSync } from '#base/files/read-folder.js';
import { withoutSyncCopies } from '#base/files/sync-copies.js';
import type { ConverterConversation, ConverterProvider, TakenMessages } from '#shared/imports/converter.js';
import { addToGroup } from '#shared/values/group-by.js';
import { summarizeFiles } from './summarize-files.js';

export type ConverterListing = {
  memoryPath: string;
  /** What projects have of the conversations that they were made of, by their files, as "ChatGPT/boat_knot.jsonl". */
  converted: ReadonlyMap<string, TakenMessages>;
};

/**
 * Every imported conversation in the memory store, by the folders of the services that it came from. For a thread of its
 * own: it reads all of them.
 */
export async function listConverterSources({
  memoryPath,
  converted,
}: ConverterListing): Promise<ConverterProvider[]> {
  const files = readFolderSync(memoryPath)
    .filter((entry) => entry.isDirectory())
    .flatMap(({ name }) => {
      const folder = join(memoryPath, name, 'imported');
      return listFiles(folder, '.jsonl').map((filename) => {
        return { name, filename, path: join(folder, filename), taken: converted.get(`${name}/${filename}`) };
      });
    });
  const summaries = await summarizeFiles(files.map(({ path, taken }) => ({ path, taken })));
  const found = new Map<string, ConverterConversation[]>();
  for (const [place, { name, filename, taken }] of files.entries()) {
    const summary = summaries[place];
    if (summary) addToGroup(found, name, { filename, ...summary, isConverted: taken !== undefined });
  }
  return Array.from(found, ([name, listed]) => {
    const conversations = withoutCopies(listed);
    return {
      name,
      totalConversations: conversations.length,
      convertedCount: listFiles(join(memoryPath, name, 'converted'), '.json').length,
      conversations: conversations.sort((a, b) => b.messageCount - a.messageCount),
    };
  }).sort((a, b) => b.totalConversations - a.totalConversations);
}

/** The files are named after titles, so that "Boat-Trip" could be a copy of "Boat". Only a copy also begins like the other one. */
function withoutCopies(conversations: readonly ConverterConversation[]): ConverterConversation[] {
  const own = new Set(withoutSyncCopies(conversations.map(({ filename }) => filename)));
  const beginningOf = ({ title, firstTimestamp }: ConverterConversation) => `${title} ${firstTimestamp}`;
  const beginnings = new Set(conversations.filter(({ filename }) => own.has(filename)).map(beginningOf));
  return conversations.filter((each) => own.has(each.filename) || !beginnings.has(beginningOf(each)));
}

/** Sorted by name. A folder that is missing or cannot be read counts as empty. */
function listFiles(folder: string, ending: string): string[] {
  try {
    return readFolderSync(folder)
      .map(({ name }) => name)
      .filter((name) => name.endsWith(ending))
      .sort();
  } catch {
    return [];
  }
}
