import { ImageOff, Image as ImageSign } from 'lucide-react';
import { type SyntheticEvent, useEffect, useEffectEvent, useState } from 'react';
import { errorMessage } from '../../../../../shared/records.js';
import { getJson } from '../../../lib/api.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { InlineSpinner } from '../kit/inline-spinner.js';
import { findImageSource, type ImageNodeData, isMeasured } from './image-data.js';
import { ImageViewer } from './image-viewer.js';

/** The image in small; a press shows it whole. Tells the node whether there is an image, and its size. */
export function ImagePreview({ id, data }: { id: string; data: ImageNodeData }) {
  const canvas = useCanvas();
  const [source] = useState(() => findImageSource(data));
  const [state, setState] = useState(source ? (isMeasured(data) ? 'shown' : 'loading') : 'failed');
  const [isViewerOpen, setIsViewerOpen] = useState(false);
  const name = data.fileName || data.label || 'Image';

  const onAppear = useEffectEvent(() => {
    if (!source) fail('No image source available');
    else if (isMeasured(data) && data.status !== 'attached') canvas.updateNodeData(id, { status: 'attached' });
  });
  useEffect(() => onAppear(), []);

  function fail(reason: string): void {
    setState('failed');
    canvas.updateNodeData(id, { status: 'error', errorMessage: `Failed to load image: ${reason}` });
  }

  function measure({ currentTarget }: SyntheticEvent<HTMLImageElement>): void {
    setState('shown');
    if (isMeasured(data)) return;
    const dimensions = { width: currentTarget.naturalWidth, height: currentTarget.naturalHeight };
    canvas.updateNodeData(id, { status: 'attached', dimensions });
  }

  /** A file that is there can still be of use to a model, though the page cannot draw it. */
  async function explain({ full, isStored }: { full: string; isStored: boolean }): Promise<void> {
    if (!isStored) return fail('Failed to read file');
    try {
      await getJson(full);
      setState('shown');
      canvas.updateNodeData(id, {
        status: 'attached',
        dimensions: { width: 0, height: 0 },
        errorMessage: 'Image loaded but dimensions unavailable',
      });
    } catch (error) {
      fail(errorMessage(error));
    }
  }

  if (!source || state === 'failed') {
    const hasFailed = data.status === 'error';
    const Sign = hasFailed ? ImageOff : ImageSign;
    return (
      <div
        role={hasFailed ? 'alert' : undefined}
        className="flex min-h-25 flex-col items-center justify-center gap-1.5 bg-ground p-3 text-center text-ink-faint text-xs"
      >
        <Sign aria-hidden className={hasFailed ? 'size-6 text-bad' : 'size-6'} />
        <span className="max-w-full break-words">
          {hasFailed ? data.errorMessage || 'Failed to load image' : 'No preview available'}
        </span>
      </div>
    );
  }
  const isLoading = state === 'loading' || data.status === 'loading';
  return (
    <div className="relative flex min-h-25 flex-auto flex-col items-center justify-center bg-ground p-1.5 group-data-sized/node:min-h-0 group-data-sized/node:flex-1">
      <button
        type="button"
        title="Click to view full size"
        onPointerDown={(event) => event.stopPropagation()}
        onClick={() => setIsViewerOpen(true)}
        className="nodrag flex min-h-0 max-w-full justify-center"
      >
        <img
          src={source.preview}
          alt={name}
          loading="lazy"
          draggable={false}
          onLoad={measure}
          onError={() => void explain(source)}
          className={`max-h-85 max-w-full object-contain ${isLoading ? 'opacity-20' : ''}`}
        />
      </button>
      {isMeasured(data) && (
        <p className="mt-1 shrink-0 text-ink-faint text-xs">
          {data.dimensions!.width} x {data.dimensions!.height}
        </p>
      )}
      {isLoading && (
        <p role="status" className="absolute flex items-center gap-2 text-ink-soft text-xs">
          <InlineSpinner /> Loading
        </p>
      )}
      {isViewerOpen && (
        <ImageViewer src={source.full} alt={name} onClose={() => setIsViewerOpen(false)} />
      )}
    </div>
  );
}
