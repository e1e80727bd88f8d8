import { useEffect, useState } from 'react';
import { sendJson } from '../../../lib/api.js';
import { showToast } from '../../../lib/toast.js';
import { attempt } from '../../../lib/use-attempts.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { readWorkspaceFile } from '../../files/workspace-files.js';
import { type FileData, isReadable, previewOf } from './file-data.js';

type Edit = {
  text: string;
  savedText: string;
  /** Text boxes know no other line end than "\n"; the file keeps its own. */
  lineEnd: '\n' | '\r\n';
};

/** Texts that are being edited, so that they are still there when the user comes back to the canvas. */
const keptEdits = new Map<string, Edit>();

/** Changes a file of the workspace in place. */
export function useFileEditor(nodeId: string, { filePath, projectId, isPreviewMode }: FileData) {
  const canvas = useCanvas();
  const key = `${canvas.graphId}/${nodeId}`;
  const [edit, setEdit] = useState(() => keptEdits.get(key) ?? null);
  useEffect(() => {
    if (edit) keptEdits.set(key, edit);
    else keptEdits.delete(key);
  }, [key, edit]);

  async function open(): Promise<void> {
    const content = await readWorkspaceFile(filePath ?? '', projectId ?? '', 'utf8');
    if (!isReadable(content)) throw new Error('It is not a text file.');
    const text = content.replaceAll('\r\n', '\n');
    setEdit({ text, savedText: text, lineEnd: text === content ? '\n' : '\r\n' });
  }

  /** Whether the text is in the file now. */
  async function save(): Promise<boolean> {
    if (!edit) return false;
    if (!filePath || !projectId) {
      showToast('Cannot save: file path or project ID missing', 5000);
      return false;
    }
    const { text, lineEnd } = edit;
    const content = text.replaceAll('\n', lineEnd);
    const write = () => sendJson('POST', '/api/fs/write', { filePath, projectId, content });
    if (!(await attempt('Failed to save file', write))) return false;
    // The user may have gone on writing.
    setEdit((current) => current && { ...current, savedText: text });
    canvas.updateNodeData(nodeId, {
      fileSize: new Blob([content]).size,
      lastModified: new Date().toLocaleString(),
      ...(isPreviewMode && { contentPreview: previewOf(content) }),
    });
    showToast('File saved successfully!', 2000);
    return true;
  }

  return {
    text: edit?.text ?? null,
    isChanged: edit !== null && edit.text !== edit.savedText,
    open: () => attempt('The file cannot be edited', open),
    save,
    change: (text: string) => setEdit((current) => current && { ...current, text }),
    close: () => setEdit(null),
  };
}

export type FileEditor = ReturnType<typeof useFileEditor>;
