import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { readFolderSync } from '#base/files/read-folder.js';
import type { ConverterProvider, TakenMessages } from '#shared/imports/converter.js';
import { summarizeConversationFile } from './summarize-file.js';

export type ConverterListing = {
  memoryPath: string;
  /** What projects have of the conversations that they were made of, by their files, as "ChatGPT/boat_knot.jsonl". */
  converted: ReadonlyMap<string, TakenMessages>;
};

/**
 * Every imported conversation in the memory store, by the folders of the services that it came from. For a thread of its
 * own: it reads all of them.
 */
export function listConverterSources({ memoryPath, converted }: ConverterListing): ConverterProvider[] {
  const providers: ConverterProvider[] = [];
  for (const entry of readFolderSync(memoryPath)) {
    if (!entry.isDirectory()) continue;
    const folder = join(memoryPath, entry.name);
    const conversations = listFiles(join(folder, 'imported'), '.jsonl').flatMap((filename) => {
      const taken = converted.get(`${entry.name}/${filename}`);
      const summary = summarizeConversationFile(join(folder, 'imported', filename), taken);
      return summary ? [{ filename, ...summary, isConverted: taken !== undefined }] : [];
    });
    if (conversations.length === 0) continue;
    providers.push({
      name: entry.name,
      totalConversations: conversations.length,
      convertedCount: listFiles(join(folder, 'converted'), '.json').length,
      conversations: conversations.sort((a, b) => b.messageCount - a.messageCount),
    });
  }
  return providers.sort((a, b) => b.totalConversations - a.totalConversations);
}

/** Sorted by name. A folder that is missing or cannot be read counts as empty. */
function listFiles(folder: string, ending: string): string[] {
  try {
    return readdirSync(folder)
      .filter((name) => name.endsWith(ending))
      .sort();
  } catch {
    return [];
  }
}
