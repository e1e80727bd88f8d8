import { useCallback, useEffect, useRef } from 'react';
import { getJson } from '#lib/server/api.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { FolderListing } from '#shared/projects/files.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../../controller/canvas-context.js';

export type FileBrowserData = NodeData & {
  currentPath?: string;
  graphId?: string;
  errorMessage?: string | null;
  /** The entries of the folder as they were last listed, one text each. */
  itemsInternal?: string[];
};

/** Lists the folder that a node shows, and again on demand. */
export function useFolderListing(nodeId: string, data: FileBrowserData): () => Promise<void> {
  const canvas = useCanvas();
  const { currentPath: path, projectId, graphId = '' } = data;
  const lastRequest = useRef(0);

  const list = useCallback(async () => {
    const request = ++lastRequest.current;
    if (!path) {
      canvas.updateNodeData(nodeId, { status: 'error', errorMessage: 'No path specified' });
      return;
    }
    canvas.updateNodeData(nodeId, { status: 'loading', errorMessage: null });
    const query = new URLSearchParams({ path, ...(projectId ? { projectId } : { graphId }) });
    const outcome = await getJson<FolderListing>(`/api/fs/list?${query}`).then(
      ({ items }) => ({ status: 'idle', itemsInternal: items }),
      (error) => ({ status: 'error', errorMessage: errorMessage(error), itemsInternal: [] }),
    );
    // The user may be in another folder by now.
    if (request === lastRequest.current) canvas.updateNodeData(nodeId, outcome);
  }, [canvas, nodeId, path, projectId, graphId]);

  useEffect(() => {
    void list();
  }, [list]);
  return list;
}
