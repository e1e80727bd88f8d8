import { storeBytes } from '#lib/files/store-file.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { findFreeFilePath } from './free-file-path.js';
import { readWorkspaceFile } from './workspace-files.js';

/** Storages that all projects share. */
const PROFILE_STORAGES = ['profile', 'book-club', 'mobile-media'];

/**
 * For nodes that come from elsewhere, as with a template: gives each a copy of its file in this project. Models would look
 * for the file here, and whoever edits it must not change the original. Nodes that share a file go on sharing it.
 */
export function createFileBringing({ projectId, graphId }: Pick<CanvasOps, 'projectId' | 'graphId'>) {
  const copies = new Map<string, Promise<string>>();

  function copyOnce(filePath: string, source: string): Promise<string> {
    const key = `${source}/${filePath}`;
    const copy = copies.get(key) ?? copyFile(filePath, source);
    copies.set(key, copy);
    return copy;
  }

  async function copyFile(filePath: string, source: string): Promise<string> {
    const bytes = await readWorkspaceFile(filePath, source, 'base64');
    return storeBytes(bytes, await findFreeFilePath(filePath, projectId), projectId);
  }

  return async function bringFile(data: NodeData): Promise<NodeData> {
    const source = textOf(data.projectId);
    if (!source || source === projectId || PROFILE_STORAGES.includes(source)) return data;
    const own = {
      ...data,
      projectId,
      ...('graphId' in data && { graphId }),
      // The folders of this project are others.
      ...('currentPath' in data && { currentPath: '.' }),
      ...('fileTime' in data && { fileTime: undefined }),
    };
    const filePath = textOf(data.filePath);
    if (!filePath) return own;
    try {
      return { ...own, filePath: await copyOnce(filePath, source) };
    } catch (error) {
      const errorMessage = explainFailure(error, 'The file did not come along');
      return { ...own, filePath: '', status: 'error', errorMessage };
    }
  };
}
