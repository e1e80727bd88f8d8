/*
 * Edits a workspace file through a document that is looked up by project and path among the open
 * files. `open` has to come first: until the document is there, `text` is null and `change` does
 * nothing.
 */
import { create, useStore } from 'zustand';
import type { DocumentState } from '#lib/documents/text-document.js';
import { useFollowing } from '#lib/documents/use-following.js';
import { attempt } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import type { FileData } from './file-data.js';
import { closeFile, type FileItem, openFile, useOpenFiles } from './file-document.js';
import { findLineEnd, keepLineEnds, withPlainEnds } from './line-ends.js';

/**
 * Hooks must run on every render, so this store is read while no document is open.
 */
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
      // A save can also fail by answering false, and throwing hands that to `attempt` as well.
      if (!(await document.save())) throw new Error(document.state.getState().error ?? '');
    });
    if (isSaved) showToast('File saved successfully!', 2000, 'success');
    return isSaved;
  }

  function change(text: string): void {
    if (!document || !state) return;
    // The text box gives back "\n" only. If the stored file has "\r\n", touched lines get that
    // again.
    const lineEnd = findLineEnd(document.readStored().content);
    document.edit({ content: keepLineEnds(state.item.content, text, lineEnd) });
  }

  return {
    document,
    text: state && withPlainEnds(state.item.content),
    isChanged: state !== null && state.saving !== 'saved',
    open,
    save,
    change,
    close: () => document && closeFile(document),
  };
}

export type FileEditor = ReturnType<typeof useFileEditor>;
