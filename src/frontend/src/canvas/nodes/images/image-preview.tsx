/*
 * Shows a node's image with its size below, or a sign and a reason when there is none.
 * `useNodeImage` supplies the address and takes the load and error events of the `img`; what it
 * finds out it writes to the node, and it returns here as `data`. The small picture uses the
 * preview address, the viewer the full one.
 */
import { ImageOff, Image as ImageSign } from 'lucide-react';
import { useState } from 'react';
import { ImageViewer } from '#lib/images/image-viewer.js';
import { InlineSpinner } from '../kit/inline-spinner.js';
import { type ImageNodeData, isMeasured } from './image-data.js';
import { useNodeImage } from './use-node-image.js';

/** The image in small; a press shows it whole. */
export function ImagePreview({ id, data }: { id: string; data: ImageNodeData }) {
  // The source is chosen on the first render and later changes of `data` do not replace it, so the
  // caller has to give this component a new key for another file.
  const { source, isLoading, onLoad, onError } = useNodeImage(id, data);
  const [isViewerOpen, setIsViewerOpen] = useState(false);
  // Null from the start when the data names no usable image, and again once loading has failed.
  // The return must stay below both hooks.
  if (!source) return <NoImage data={data} />;

  const name = data.fileName || data.label || 'Image';
  // The canvas also sets the status, while a model describes the image.
  const isBusy = isLoading || data.status === 'loading';
  // An image stored as 0 by 0 was found but could not be measured; `isMeasured` is false for it,
  // so the line below stays blank instead of reading "0 x 0". The button stops the pointer press
  // so that the canvas around it does not take it as its own.
  return (
    <div className="flex min-h-25 flex-auto flex-col items-center justify-center bg-ground p-1.5 group-data-sized/node:min-h-0 group-data-sized/node:flex-1">
      <button
        type="button"
        title="Click to view full size"
        onPointerDown={(event) => event.stopPropagation()}
        onClick={() => setIsViewerOpen(true)}
        // A drawing without a size of its own takes that of its place, which must not take the drawing's.
        className="nodrag flex min-h-0 w-full justify-center"
      >
        <img
          src={source.preview}
          alt={name}
          loading="lazy"
          draggable={false}
          onLoad={(event) => void onLoad(event.currentTarget)}
          onError={() => void onError()}
          className={`max-h-85 max-w-full object-contain ${isBusy ? 'opacity-20' : ''}`}
        />
      </button>
      <p role="status" className="mt-1 flex shrink-0 items-center gap-2 text-ink-faint text-xs">
        {isBusy && <InlineSpinner />}
        {isBusy && 'Loading'}
        {!isBusy && isMeasured(data) && `${data.dimensions!.width} x ${data.dimensions!.height}`}
      </p>
      {isViewerOpen && <ImageViewer src={source.full} alt={name} onClose={() => setIsViewerOpen(false)} />}
    </div>
  );
}

function NoImage({ data }: { data: ImageNodeData }) {
  // On the first render without a source the status may not be `error` yet. The neutral text then
  // stands until the effect in `useNodeImage` has written the failure to the node.
  const hasFailed = data.status === 'error';
  const Sign = hasFailed ? ImageOff : ImageSign;
  return (
    <div className="flex min-h-25 flex-col items-center justify-center gap-1.5 bg-ground p-3 text-center text-ink-faint text-xs">
      <Sign aria-hidden className={hasFailed ? 'size-6 text-bad' : 'size-6'} />
      <span role={hasFailed ? 'alert' : undefined} className="max-w-full break-words">
        {hasFailed ? data.errorMessage || 'Failed to load image' : 'No preview available'}
      </span>
    </div>
  );
}
