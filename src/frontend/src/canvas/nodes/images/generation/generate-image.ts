/*
 * Runs one image generation for a node and writes its progress into the node's data, where the
 * components read it. The node is marked as generating, the errand runs under a name derived from
 * graph and node, and its end is stored by `takeImage` or `tellImageFailure`. Both are exported,
 * so that work picked up again by the node ends in the same way.
 */
import { explainFailure, type Failure } from '#lib/server/explain-failure.js';
import { runErrand } from '#lib/work/errands.js';
import type { GeneratedImage } from '#shared/chat/image-generation.js';
import { isStopped } from '#shared/values/is-stopped.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import type { ImageGenData } from './image-gen-data.js';
import type { ImageSettings } from './image-settings.js';

export const IMAGE_PATH = '/api/image-gen/generate';
export const IMAGE_FAILURE: Failure = {
  otherwise: 'Generation failed ({status})',
  elsewhere: 'The image was not made',
};

/** Has the image drawn that the node describes. The node tells how it goes, also once the user has gone elsewhere. */
export async function generateImage(
  canvas: CanvasOps,
  nodeId: string,
  prompt: string,
  { provider, model, size, quality }: ImageSettings,
): Promise<void> {
  // Read before the request, to know what to return to: after a stop, a node that had an image is
  // `complete` again, and one without is `idle`.
  const { filePath }: ImageGenData = canvas.getNode(nodeId)?.data ?? {};
  const settings = { provider: provider.id, size, quality, ...(model && { model }) };
  // The prompt is stored as typed but sent trimmed. Clearing the old error here keeps it from
  // showing up again after a stop.
  canvas.updateNodeData(nodeId, { ...settings, prompt, status: 'generating', errorMessage: null });
  try {
    const place = `${canvas.graphId}/${nodeId}`;
    const image = await runErrand<GeneratedImage>(nameImage(canvas, nodeId), IMAGE_PATH, {
      ...settings,
      place,
      prompt: prompt.trim(),
      projectId: canvas.getNode(nodeId)?.data.projectId,
    });
    takeImage(canvas, nodeId, image);
  } catch (error) {
    if (isStopped(error)) canvas.updateNodeData(nodeId, { status: filePath ? 'complete' : 'idle' });
    else tellImageFailure(canvas, nodeId, explainFailure(error, IMAGE_FAILURE));
  }
}

/** The server knows the work by the node that waits for it. */
export function nameImage({ graphId }: Pick<CanvasOps, 'graphId'>, nodeId: string): string {
  // Starting the work and looking for it must use this same name, or a node that is mounted again
  // would not find its running errand.
  return `image/${graphId}/${nodeId}`;
}

export function takeImage(canvas: CanvasOps, nodeId: string, image: GeneratedImage): void {
  // An absent notice becomes null, so that the notice of the former image is overwritten.
  const { projectId, filePath, fileName, fileSize, dimensions, mimeType, model, notice = null } = image;
  canvas.updateNodeData(nodeId, {
    ...{ projectId, filePath, fileName, fileSize, dimensions, mimeType, model, notice },
    status: 'complete',
    errorMessage: null,
  });
}

export function tellImageFailure(canvas: CanvasOps, nodeId: string, errorMessage: string): void {
  canvas.updateNodeData(nodeId, { status: 'error', errorMessage });
}
