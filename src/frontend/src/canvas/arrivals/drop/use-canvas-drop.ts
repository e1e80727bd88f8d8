import { useEffect } from 'react';
import { showToast } from '#lib/window/toast.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { nodeIdAround } from '../../surface/node-id-around.js';
import { attachDroppedFiles } from './dropped-files.js';
import { addDraggedFile, readBrowserDrag } from './file-browser-drag.js';

/** Files become nodes where they are dropped: from the computer, or from a file browser on the canvas. */
export function useCanvasDrop(): void {
  const canvas = useCanvas();

  useEffect(() => {
    /** Nodes may take things themselves, and text dropped on a text box belongs there. */
    function isForCanvas({ target, defaultPrevented, dataTransfer }: DragEvent): boolean {
      if (
        defaultPrevented ||
        !dataTransfer ||
        !(target instanceof Element) ||
        !target.closest('.react-flow')
      ) {
        return false;
      }
      const hasFile = dataTransfer.types.some((type) => type === 'Files' || type === 'application/json');
      return hasFile || !target.closest('input, textarea, [contenteditable]');
    }

    function onDragOver(event: DragEvent): void {
      if (!isForCanvas(event)) return;
      event.preventDefault();
      event.dataTransfer!.dropEffect = 'copy';
    }

    function handleCanvasDrop(event: DragEvent): void {
      if (!isForCanvas(event)) return;
      event.preventDefault();
      const position = canvas.toCanvasPosition({ x: event.clientX, y: event.clientY });
      const { files } = event.dataTransfer!;
      const dragged = readBrowserDrag(event.dataTransfer!.getData('application/json'));
      if (dragged) addDraggedFile(canvas, dragged, position);
      else if (files.length > 0) {
        const arrival = { place: position, targetNodeId: nodeIdAround(event.target as Element) };
        void canvas.runTurn(() => attachDroppedFiles(canvas, [...files], arrival));
      } else showToast('Error attaching file to canvas', 2000, 'error');
    }

    // After the nodes, and before the window refuses what nobody has taken.
    document.addEventListener('dragover', onDragOver);
    document.addEventListener('drop', handleCanvasDrop);
    return () => {
      document.removeEventListener('dragover', onDragOver);
      document.removeEventListener('drop', handleCanvasDrop);
    };
  }, [canvas]);
}
