/*
 * Shows the generated image of a node with a caption and an optional notice, or else a line that
 * tells of progress, an error or an empty node. Progress comes before an error, and an error
 * before the image, so an older image stays hidden while either holds. The image may be the node's
 * own or one from a tool result.
 */
import { TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import { formatFileSize } from '../../kit/marks/amounts.js';
import { NodeNotice } from '../../kit/node-notice.js';
import { findImageSource } from '../image-data.js';
import { findGeneratedImage, type ImageGenData } from './image-gen-data.js';

/** The image, or why there is none. */
export function GeneratedImage({ data }: { data: ImageGenData }) {
  const { filePath, projectId } = findGeneratedImage(data) ?? {};
  const { fileTime } = data;
  // `findGeneratedImage` returns a new object each time, so the memo depends on the plain values
  // instead.
  const source = useMemo(
    () => findImageSource({ filePath, projectId, fileTime }),
    [filePath, projectId, fileTime],
  );
  if (data.status === 'generating') {
    return (
      <p role="status" className={PLACE}>
        <InlineSpinner />
        Generating image...
      </p>
    );
  }
  if (data.errorMessage) {
    return (
      <p role="alert" className={`${PLACE} text-bad!`}>
        <TriangleAlert aria-hidden className="size-4 shrink-0" />
        <span className="min-w-0 break-words">{data.errorMessage}</span>
      </p>
    );
  }
  // The status need not be `complete`: a node that was merely given a tool's image shows it too.
  if (!source) return <p className={PLACE}>No image generated yet</p>;
  // The notice is taken from where the image came from: the node's own if it has a `filePath`,
  // else that of the tool result.
  const notice = textOf(data.filePath ? data.notice : recordOf(data.toolResult).notice);
  return (
    <figure className="flex min-h-0 flex-auto flex-col">
      <img
        src={source.full}
        alt={data.fileName || 'Generated image'}
        draggable={false}
        className="max-h-75 min-h-0 w-full rounded-md bg-ground object-contain group-data-sized/node:max-h-none"
      />
      <figcaption className="my-1.5 truncate text-ink-faint text-xs">{describeImage(data)}</figcaption>
      <NodeNotice text={notice} />
    </figure>
  );
}

const PLACE =
  'flex min-h-24 flex-auto items-center justify-center gap-2 rounded-md bg-ground p-3 text-center text-ink-faint text-xs';

function describeImage({ dimensions, fileSize = 0, model }: ImageGenData): string {
  // Parts that are unknown drop out. A 60 by 40 image of 1536 bytes reads "60 x 40 · 1.5 KB"
  // followed by the model; without dimensions and size, the model stands alone.
  const { width, height } = dimensions ?? {};
  return [width && height && `${width} x ${height}`, fileSize > 0 && formatFileSize(fileSize), model]
    .filter(Boolean)
    .join(' · ');
}
