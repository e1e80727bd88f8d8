import type { GeneratedImage } from '../../../../../../shared/image-generation.js';
import { sendJson } from '../../../../lib/api.js';
import { explainFailure } from '../../../../lib/explain-failure.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import type { ImageSettings } from './image-settings.js';

/** Has the image drawn that the node describes. The node tells how it goes, also once the user has gone elsewhere. */
export async function generateImage(
  canvas: CanvasOps,
  nodeId: string,
  prompt: string,
  { provider, model, size, quality }: ImageSettings,
): Promise<void> {
  const settings = { provider, size, quality, ...(provider === 'openai' && { model }) };
  canvas.updateNodeData(nodeId, { ...settings, prompt, status: 'generating', errorMessage: null });
  try {
    const image = await sendJson<GeneratedImage>('POST', '/api/image-gen/generate', {
      ...settings,
      prompt: prompt.trim(),
      projectId: canvas.getNode(nodeId)?.data.projectId,
    });
    const { projectId, filePath, fileName, fileSize, dimensions, mimeType } = image;
    canvas.updateNodeData(nodeId, {
      ...{ projectId, filePath, fileName, fileSize, dimensions, mimeType },
      model: image.model,
      status: 'complete',
    });
  } catch (error) {
    const errorMessage = explainFailure(error, { otherwise: 'Generation failed ({status})' });
    canvas.updateNodeData(nodeId, { status: 'error', errorMessage });
  }
}
