import { stat } from 'node:fs/promises';
import { openFileSource, type SourceFile } from '#base/archives/file-source.js';
import { discoverConversationFiles } from './discover-conversation-files.js';
import { openInnerArchives, unpackConversations } from './inner-archives.js';

export type ChatGptExport = {
  files: SourceFile[];
  conversationFiles: SourceFile[];
  /** One text for each archive in the export that could not be opened. */
  errors: string[];
  /** Must be called in the end. */
  close(): Promise<void>;
};

/** Opens a data export as it was downloaded or unpacked, or only one of its conversations files. */
export async function openChatGptExport(path: string, profileRoot: string): Promise<ChatGptExport> {
  if ((await stat(path)).isDirectory()) await unpackConversations(path);
  const source = await openFileSource(path);
  const inner = await openInnerArchives(source.files, profileRoot);
  const files = [...source.files, ...inner.files];
  return {
    files,
    conversationFiles: source.kind === 'file' ? files : discoverConversationFiles(files, source.kind),
    errors: inner.errors,
    async close() {
      source.close();
      await inner.close();
    },
  };
}
