import type { NodeData } from '../../../../../shared/graph/graph-records.js';
import { explainFailure } from '../../../lib/explain-failure.js';
import { storeBytes } from '../../../lib/store-file.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { findFreeFilePath } from '../../files/free-file-path.js';
import { readWorkspaceFile } from '../../files/workspace-files.js';
import { textIn } from '../../graph/node-fields.js';

/**
 * Gives a node of a template a copy of its file in this project. The template may be from another one: models would look
 * for the file here, and whoever edits it must not change the original.
 */
export async function bringFile(data: NodeData, { projectId, graphId }: CanvasOps): Promise<NodeData> {
  const source = textIn(data.projectId);
  if (!source || source === projectId) return data;
  const own = {
    ...data,
    projectId,
    ...('graphId' in data && { graphId }),
    // The folders of this project are others.
    ...('currentPath' in data && { currentPath: '.' }),
  };
  const filePath = textIn(data.filePath);
  if (!filePath) return own;
  try {
    const bytes = await readWorkspaceFile(filePath, source, 'base64');
    const freePath = await findFreeFilePath(filePath, projectId);
    return { ...own, filePath: await storeBytes(bytes, freePath, projectId) };
  } catch (error) {
    const errorMessage = explainFailure(error, 'The file of the template is not here');
    return { ...own, filePath: '', status: 'error', errorMessage };
  }
}
