import { useEffect } from 'react';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { FileStatus } from '#shared/projects/files.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { fileStatusPath, isFileGone, noteFileStatus } from '../../files/file-status.js';

/** Has a node follow its file, whoever writes or deletes that. */
export function useFileStatus(nodeId: string, data: NodeData): void {
  const canvas = useCanvas();
  const { data: status } = useAnswer<FileStatus>(fileStatusPath(data));
  // As when the user asks for a preview of what is gone.
  const isToldWrong = isFileGone(data) && data.status !== 'error';
  // biome-ignore lint/correctness/useExhaustiveDependencies: told once more what its file is like
  useEffect(() => {
    if (status) noteFileStatus(canvas, nodeId, status);
  }, [canvas, nodeId, status, isToldWrong]);
}

// Of what programs outside write, the server knows nothing.
globalThis.window?.addEventListener('focus', () => void reloadAnswers('/api/fs/'));
