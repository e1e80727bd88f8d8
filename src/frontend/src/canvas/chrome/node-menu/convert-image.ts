import { sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import type { ProviderChatReply } from '#shared/chat/chat-reply.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { changeForUser } from '../../controller/user-changes.js';
import { readWorkspaceFile } from '../../files/workspace-files.js';
import { fileNameOf } from '../../history/file-facts.js';
import { keepImageReadable } from '../../history/image-compression.js';
import { requireImageType } from '../../history/image-media-type.js';

const INSTRUCTION =
  'The user has clicked the Convert to Description button. Please describe this image. Your description will stand in place of the full image data, as condensed context for the rest of this chat while the new node is active, so be particularly descriptive and verbose about any aspect of the image that might matter for later context in this conversation chain.';

const INTRODUCTION = 'This is a description of the image that was attached to this conversation for context:';

/** Replaces an image by words about it, so that later requests carry a short text in place of the picture. */
export async function convertImageToDescription(canvas: CanvasOps, nodeId: string): Promise<void> {
  const image = canvas.getNode(nodeId);
  // A model is looking at it already.
  if (!image || image.data.status === 'loading') return;
  canvas.updateNodeData(nodeId, { status: 'loading' });
  try {
    replaceImage(canvas, nodeId, await describeImage(image));
  } catch (error) {
    console.error('[ContextMenu] Error converting image to description:', error);
    canvas.updateNodeData(nodeId, { status: 'attached' });
    toastFailure(error, 'Failed to convert image to description');
  }
}

async function describeImage({ data }: CanvasNode): Promise<string> {
  const bytes = await readImage(textOf(data.filePath), data.projectId);
  // Providers refuse drawings and large photos as they are.
  const { base64, mimeType } = await keepImageReadable(bytes, requireImageType(bytes));
  const source = { type: 'base64', media_type: mimeType, data: base64 };
  const content = [
    { type: 'text', text: INSTRUCTION },
    { type: 'image', source },
  ];
  // The instruction is the application's own: remembered, it would pass for something that the user has said.
  const body = { messages: [{ role: 'user', content }], noMemoryCapture: true };
  const reply = await sendJson<ProviderChatReply>('POST', '/api/chat', body).catch(
    failWith('Failed to get image description from Lumora: {status} -'),
  );
  // The route also answers where no model could: that text says nothing of the image.
  if (reply.failed) throw new Error(reply.error);
  // Whole, since the pieces of an answer leave out what stands under a heading such as "Analysis".
  if (reply.fullText === undefined) throw new Error('Could not extract description from response');
  const description = reply.fullText.trim();
  if (!description) throw new Error('Empty description received from Lumora');
  return description;
}

async function readImage(filePath: string, projectId: string | undefined): Promise<string> {
  const bytes =
    filePath && projectId && (await readWorkspaceFile(filePath, projectId, 'base64').catch(() => ''));
  if (!bytes) throw new Error('Could not load image for description');
  return bytes;
}

function replaceImage(canvas: CanvasOps, imageId: string, description: string): void {
  // The user may have moved or deleted it while the model was looking.
  const image = canvas.getNode(imageId);
  if (!image) return;
  // Taken back, it can be described again.
  canvas.updateNodeData(imageId, { status: 'attached' });
  const id = `desc-${Date.now()}`;
  const node: CanvasNode = {
    id,
    type: 'textOutput',
    position: { x: image.position.x - 300, y: image.position.y },
    data: {
      label: `Description of ${fileNameOf(image.data)}`,
      textToDisplay: `${INTRODUCTION}\n\n${description}`,
      status: 'updated',
      bypassed: false,
    },
  };
  changeForUser(canvas, () => {
    canvas.setNodes((nodes) => [...nodes.filter((shown) => shown.id !== imageId), node]);
    canvas.setEdges((edges) =>
      edges.map((edge) => {
        if (edge.target === imageId) return { ...edge, id: `${edge.id}-to-desc`, target: id };
        if (edge.source === imageId) return { ...edge, id: `desc-to-${edge.id}`, source: id };
        return edge;
      }),
    );
  });
}
