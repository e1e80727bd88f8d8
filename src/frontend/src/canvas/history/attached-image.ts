/*
 * Reads one picture as base64, compresses it if needed, and returns the image part for the message
 * together with a markdown block of facts. Both tell the media type that the compression step
 * hands back, so text and picture agree.
 */
import type { NodeData } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { readWorkspaceFile } from '../files/workspace-files.js';
import { describeFileSize, fileNameOf } from './file-facts.js';
import { compressImageIfNeeded } from './image-compression.js';
import { requireImageType } from './image-media-type.js';
import { factLine } from './markdown.js';
import { formatLocalTime } from './message-time.js';
import type { MessagePart } from './provider-message.js';

/** A picture for the model to look at, with a few words about it; null when there is nothing to be had of it. */
export async function readAttachedImage(
  data: NodeData,
): Promise<{ part: MessagePart; block: string } | null> {
  const { filePath, lastModified } = data;
  const fileName = fileNameOf(data);
  const base64 = await readBytes(data);
  // No bytes is a quiet null, while a failed request or an unsuitable type throws; the caller
  // words the two cases differently.
  if (!base64) return null;
  const image = await compressImageIfNeeded(base64, requireImageType(base64));
  // A ratio of 0.4 adds "(compressed 40% of original size)"; a ratio of 1 adds nothing.
  const saving =
    image.compressionRatio < 1
      ? ` (compressed ${(image.compressionRatio * 100).toFixed(0)}% of original size)`
      : '';
  const block = [
    `## Attached Image: ${fileName}\n`,
    factLine('Path', filePath),
    factLine('Size', describeFileSize(data) + saving),
    factLine('Type', image.mimeType),
    factLine('Modified', lastModified && formatLocalTime(lastModified)),
    factLine('Note', 'Image attached for visual analysis.'),
    '\n',
  ].join('');
  const source = { type: 'base64' as const, media_type: image.mimeType, data: image.base64 };
  return { part: { type: 'image', source }, block };
}

async function readBytes({ filePath, projectId, uploadedFile }: NodeData): Promise<string> {
  if (projectId) return readWorkspaceFile(textOf(filePath), projectId, 'base64');
  if (!(uploadedFile instanceof Blob)) return '';
  // btoa wants a string with one character per byte, codes 0 to 255. Going byte by byte avoids
  // passing a large array as arguments of one call, which can overflow the stack.
  let bytes = '';
  for (const byte of new Uint8Array(await uploadedFile.arrayBuffer())) bytes += String.fromCharCode(byte);
  return btoa(bytes);
}
