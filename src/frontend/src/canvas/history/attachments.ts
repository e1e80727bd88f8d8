/*
 * Gathers the attachments among the given nodes into a single user message. The text blocks come
 * first, in the order of the nodes, and the image parts follow; without a picture the content is a
 * plain string. A picture that fails does not hold up the others. On the way, node states are
 * written back to the canvas.
 */
import { NO_PICTURE } from '#lib/files/readable-picture.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { describeAttachedFile } from './attached-file.js';
import { readAttachedImage } from './attached-image.js';
import { ATTACHMENT_TYPES } from './connected-nodes.js';
import { tellOfLeftFiles } from './current-files.js';
import { fileNameOf } from './file-facts.js';
import type { HistoryOptions } from './history-options.js';
import { type MessagePart, type ProviderMessage, userMessage } from './provider-message.js';

/** One message with all attached files and pictures, or none. */
export async function buildAttachmentMessages(
  canvas: CanvasOps,
  nodes: CanvasNode[],
  { forAssistant = false }: HistoryOptions,
): Promise<ProviderMessage[]> {
  // Nodes marked with an error are passed over, so a file once found to be no picture is not read
  // again with each message.
  const attached = nodes.filter(
    ({ type, data }) => ATTACHMENT_TYPES.has(type ?? '') && data.filePath && data.status !== 'error',
  );
  let blocks = '';
  const images: MessagePart[] = [];
  for (const node of attached) {
    const { id, type, data } = node;
    if (type === 'file') {
      blocks += await describeAttachedFile(data, forAssistant);
    } else {
      try {
        const image = await readAttachedImage(data);
        if (image) images.push(image.part);
        // Null means that there was nothing to read. Unless the assistant asks, `missing` gives an
        // empty string and the picture goes unmentioned.
        blocks += image?.block ?? missing(forAssistant, data, 'Not Available', 'Image could not be loaded.');
      } catch (error) {
        const problem = errorMessage(error);
        tellOfLeftFiles([node], `${fileNameOf(data)} is left out. ${problem}`);
        blocks += missing(forAssistant, data, 'Error', 'Failed to load image for analysis.');
        if (problem === NO_PICTURE) {
          // Only another file can change that, so its node says it from now on.
          canvas.updateNodeData(id, { status: 'error', errorMessage: problem });
          // Skips the update below, which would put 'attached' over the error for the assistant.
          continue;
        }
      }
    }
    if (forAssistant) canvas.updateNodeData(id, { status: 'attached' });
  }
  // No text means no pictures either, since each picture brings a block of its own.
  if (!blocks) return [];

  const text = `# File Attachments\n\n${blocks}---\n\n`;
  return [userMessage(images.length > 0 ? [{ type: 'text', text }, ...images] : text)];
}

/** Only the assistant is told of pictures that it cannot see. */
function missing(isTold: boolean, data: NodeData, what: string, note: string): string {
  return isTold ? `## Image ${what}: ${fileNameOf(data)}\n**Note:** ${note}\n\n` : '';
}
