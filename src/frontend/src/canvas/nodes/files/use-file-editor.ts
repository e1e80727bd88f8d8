import { create, useStore } from 'zustand';
import type { DocumentState } from '#lib/documents/text-document.js';
import { useFollowing } from '#lib/documents/use-following.js';
import { attempt } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import type { FileData } from './file-data.js';
import { closeFile, type FileItem, openFile, useOpenFiles } from './file-document.js';

const NO_FILE = create<DocumentState<FileItem> | null>(() => null);

/** Changes a file of the workspace in place. */
export function useFileEditor({ filePath, projectId }: FileData) {
  const id = `${projectId}/${filePath}`;
  const document = useOpenFiles((files) => files.get(id)) ?? null;
  const state = useStore<typeof NO_FILE>(document?.state ?? NO_FILE);
  useFollowing(document);

  async function open(): Promise<void> {
    if (filePath && projectId) await attempt('The file cannot be edited', () => openFile(id));
    else showToast('Cannot save: file path or project ID missing', 5000, 'error');
  }

  /** Whether the text is in the file now. */
  async function save(): Promise<boolean> {
    if (!document) return false;
    const isSaved = await attempt('Failed to save file', async () => {
      if (!(await document.save())) throw new Error(document.state.getState().error ?? '');
    });
    if (isSaved) showToast('File saved successfully!', 2000, 'success');
    return isSaved;
  }

  /** Text boxes know no other line end than "\n"; the file keeps its own. */
  function change(text: string): void {
    const isWindowsFile = document?.readStored().content.includes('\r\n');
    document?.edit({ content: isWindowsFile ? text.replaceAll('\n', '\r\n') : text });
  }

  return {
    document,
    text: state?.item.content.replaceAll('\r\n', '\n') ?? null,
    isChanged: state !== null && state.saving !== 'saved',
    open,
    save,
    change,
    close: () => document && closeFile(document),
  };
}

export type FileEditor = ReturnType<typeof useFileEditor>;
