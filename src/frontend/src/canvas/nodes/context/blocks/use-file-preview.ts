import { useEffect, useState } from 'react';
import { errorMessage } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { FileContextData } from './file-context-data.js';
import { loadFilePreview } from './load-file-preview.js';

/** Several files are often dropped at once, and the canvas shall show them first. */
const DELAY_MS = 100;

/** Reads the file of a node that has no preview yet, and tells whether it is at it. */
export function useFilePreview(nodeId: string, data: FileContextData): boolean {
  const canvas = useCanvas();
  const [isLoading, setIsLoading] = useState(false);
  const { filePath, projectId, fileName, fileType, status, errorMessage: problem, contentPreview } = data;
  const hasFailed = status === 'error' && Boolean(problem);
  const isWanted = Boolean(filePath && projectId) && !contentPreview && !hasFailed;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the status alone asks for another try
  useEffect(() => {
    if (!isWanted) return;
    let isCurrent = true;
    async function load(): Promise<void> {
      const fields = await loadFilePreview({ filePath, projectId, fileName, fileType }).then(
        (preview) => ({ csvPreview: undefined, ...preview, status: 'ready', errorMessage: null }),
        (error) => ({ status: 'error', errorMessage: errorMessage(error) || 'Failed to load file' }),
      );
      if (!isCurrent) return;
      canvas.updateNodeData(nodeId, fields);
      setIsLoading(false);
    }
    setIsLoading(true);
    const timer = setTimeout(load, DELAY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setIsLoading(false);
    };
  }, [canvas, nodeId, isWanted, filePath, projectId, fileName, fileType, status]);

  return isLoading;
}
