import { useEffect } from 'react';
import { explainFailure } from '#lib/server/explain-failure.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { readWorkspaceFile } from '../../files/workspace-files.js';
import { type FileData, previewOf } from './file-data.js';

/** Loads the beginning of a file for a node that waits for it, be it since a moment ago or since the last start. */
export function useFilePreview(id: string, data: FileData): void {
  const canvas = useCanvas();
  const { isPreviewMode, status, contentPreview, filePath, projectId = '' } = data;
  const awaitedPath = isPreviewMode && status === 'loading' && !contentPreview ? filePath : '';
  useEffect(() => {
    if (!awaitedPath) return;
    readWorkspaceFile(awaitedPath, projectId, 'utf8').then(
      (text) => canvas.updateNodeData(id, { status: 'attached', contentPreview: previewOf(text) }),
      (error) =>
        canvas.updateNodeData(id, {
          status: 'error',
          errorMessage: `Failed to load file: ${explainFailure(error, 'HTTP error! status: {status}')}`,
        }),
    );
  }, [canvas, id, awaitedPath, projectId]);
}
