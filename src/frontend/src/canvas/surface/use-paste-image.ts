import { useEffect } from 'react';
import { imageExtension, storeFile } from '#lib/files/store-file.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { useCanvas } from '../controller/canvas-context.js';
import type { Point } from '../controller/canvas-ops.js';
import { addFileNode } from '../files/join-file.js';
import { createImageNode } from '../palette/image-node.js';
import { isWriting } from './use-canvas-keys.js';

/** Images from the clipboard become files of the project, and nodes where the pointer is. */
export function usePasteImage(element: HTMLElement): void {
  const canvas = useCanvas();
  useEffect(() => {
    let pointer: Point | null = null;
    const notePointer = ({ clientX, clientY }: PointerEvent) => {
      pointer = { x: clientX, y: clientY };
    };

    async function addImage(image: File): Promise<void> {
      const position = pointer ? canvas.toCanvasPosition(pointer) : canvas.getViewCenter();
      const { projectId } = canvas;
      try {
        const name = `pasted_${Date.now()}.${imageExtension(image.type)}`;
        const filePath = await storeFile(image, `images/${name}`, projectId);
        const node = createImageNode(position, { filePath, fileSize: image.size, projectId });
        addFileNode(canvas, node);
        showToast('Image pasted to canvas', 2000);
      } catch (error) {
        console.error('[Paste] write-binary failed for clipboard image', error);
        toastFailure(error, 'The image was not added');
      }
    }

    function onPaste(event: ClipboardEvent): void {
      if (isWriting()) return;
      const items = [...(event.clipboardData?.items ?? [])];
      const image = items.find(({ type }) => type.startsWith('image/'))?.getAsFile();
      if (!image) return;
      event.preventDefault();
      void canvas.runTurn(() => addImage(image));
    }

    element.addEventListener('pointermove', notePointer);
    window.addEventListener('paste', onPaste);
    return () => {
      element.removeEventListener('pointermove', notePointer);
      window.removeEventListener('paste', onPaste);
    };
  }, [canvas, element]);
}
