import { useEffect, useEffectEvent, useState } from 'react';
import { NO_PICTURE } from '#lib/files/readable-picture.js';
import { readRefusal } from '#lib/server/api.js';
import { findPictureType } from '#shared/values/picture-type.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { findImageSource, type ImageNodeData, isMeasured } from './image-data.js';

/** Where the image of a node comes from. Tells the node whether models can have the image, and its size. */
export function useNodeImage(id: string, data: ImageNodeData) {
  const canvas = useCanvas();
  const [source] = useState(() => findImageSource(data));
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>(isMeasured(data) ? 'shown' : 'loading');

  const onAppear = useEffectEvent(() => {
    if (!source) return fail('No image source available');
    if (isMeasured(data) && data.status !== 'attached') canvas.updateNodeData(id, { status: 'attached' });
  });
  useEffect(() => onAppear(), []);

  function fail(reason: string): void {
    setState('failed');
    canvas.updateNodeData(id, { status: 'error', errorMessage: `Failed to load image: ${reason}` });
  }

  async function onLoad(preview: HTMLImageElement): Promise<void> {
    setState('shown');
    if (isMeasured(data) || !source) return;
    const { naturalWidth: width, naturalHeight: height } = await measureWhole(source.full, preview);
    if (canvas.getNode(id)?.data.filePath !== data.filePath) return;
    canvas.updateNodeData(id, { status: 'attached', dimensions: { width, height } });
  }

  /** The page could not draw the image. A model still may, if only the file is there. */
  async function onError(): Promise<void> {
    const problem = source?.isStored
      ? await findProblem(source.full).catch(errorMessage)
      : 'Failed to read file';
    // The node may show another image by now.
    if (canvas.getNode(id)?.data.filePath !== data.filePath) return;
    if (problem) return fail(problem);
    setState('shown');
    canvas.updateNodeData(id, {
      status: 'attached',
      dimensions: { width: 0, height: 0 },
      errorMessage: 'Image loaded but dimensions unavailable',
    });
  }

  return { source: state === 'failed' ? null : source, isLoading: state === 'loading', onLoad, onError };
}

/** The preview of a photo is smaller than the photo. */
function measureWhole(address: string, preview: HTMLImageElement): Promise<HTMLImageElement> {
  const whole = new Image();
  whole.src = address;
  return new Promise((resolve) => {
    whole.onload = () => resolve(whole);
    whole.onerror = () => resolve(preview);
  });
}

/** Why no model can have the image either; null when it can. */
async function findProblem(address: string): Promise<string | null> {
  const response = await fetch(address);
  if (!response.ok) return (await readRefusal(response)).message;
  return findPictureType(new Uint8Array(await response.arrayBuffer())) ? null : NO_PICTURE;
}
