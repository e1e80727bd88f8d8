import { useEffect } from 'react';
import type { FileStatus } from '../../../../../shared/files.js';
import type { NodeData } from '../../../../../shared/graph/graph-records.js';
import { reloadAnswers, useAnswer } from '../../../lib/use-answer.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { fileStatusPath, noteFileStatus } from '../../files/file-status.js';

/** Has a node follow its file, whoever writes or deletes that. */
export function useFileStatus(nodeId: string, data: NodeData): void {
  const canvas = useCanvas();
  const { data: status } = useAnswer<FileStatus>(fileStatusPath(data));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a node without its file stays one, whatever else it is told
  useEffect(() => {
    if (status) noteFileStatus(canvas, nodeId, status);
  }, [canvas, nodeId, status, data.status]);
}

// Of what programs outside write, the server knows nothing.
globalThis.window?.addEventListener('focus', () => void reloadAnswers('/api/fs/'));
