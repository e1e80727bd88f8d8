import { type RefObject, useCallback, useEffect } from 'react';
import { useLatest } from '#lib/ui/use-latest.js';
import { attachDroppedFiles } from '../../canvas/arrivals/drop/dropped-files.js';
import { useCanvas } from '../../canvas/controller/canvas-context.js';

/**
 * Files that are dropped anywhere on the conversation, pasted or given to the function that it returns go along with the next
 * message: as on the canvas, where they stand before it. `ensureInput` gives the node in which that message is written.
 */
export function useMessageFiles(
  composer: RefObject<HTMLElement | null>,
  ensureInput: () => string,
): (files: File[]) => void {
  const canvas = useCanvas();
  const latest = useLatest(ensureInput);

  const attach = useCallback(
    (files: File[]) => {
      if (files.length === 0) return;
      const inputId = latest.current();
      const place = canvas.getNode(inputId)?.position ?? { x: 0, y: 0 };
      void canvas.runTurn(() =>
        attachDroppedFiles(canvas, files, { place, targetNodeId: inputId, isListed: true }),
      );
    },
    [canvas],
  );

  useEffect(() => {
    const screen = composer.current?.closest('main');
    if (!screen) return;
    const listening = new AbortController();
    const options = { signal: listening.signal };

    function take(event: Event, data: DataTransfer | null): void {
      const files = [...(data?.files ?? [])];
      if (files.length > 0) event.preventDefault();
      attach(files);
    }

    screen.addEventListener('paste', (event) => take(event, event.clipboardData), options);
    screen.addEventListener('drop', (event) => take(event, event.dataTransfer), options);
    screen.addEventListener(
      'dragover',
      (event) => {
        if (!event.dataTransfer?.types.includes('Files')) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'copy';
      },
      options,
    );
    return () => listening.abort();
  }, [attach, composer]);

  return attach;
}
