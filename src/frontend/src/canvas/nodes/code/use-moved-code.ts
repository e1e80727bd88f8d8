import { useEffect } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { FileStatus } from '#shared/projects/files.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { movedCodePath, noteCodeStatus } from '../../files/moved-code-file.js';

/** Has code that was taken out of an answer follow its file. */
export function useMovedCode(nodeId: string, data: NodeData): void {
  const canvas = useCanvas();
  const { data: status } = useAnswer<FileStatus>(movedCodePath(data));
  useEffect(() => {
    // What cannot be read now is asked for again before the next message.
    if (status) noteCodeStatus(canvas, nodeId, status).catch(() => {});
  }, [canvas, nodeId, status]);
}
