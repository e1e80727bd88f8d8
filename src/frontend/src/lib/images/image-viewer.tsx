import { Dialog } from 'radix-ui';
import type { SyntheticEvent } from 'react';
import { Content } from '../ui/dialog.js';

type ImageViewerProps = {
  src: string;
  alt: string;
  /** Stands below the image. */
  caption?: string;
  onClose: () => void;
};

/** The whole window for one image. Any press beside it, and Escape, close it. */
export function ImageViewer({ src, alt, caption, onClose }: ImageViewerProps) {
  return (
    <Dialog.Root open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <Dialog.Portal>
        <Content
          aria-describedby={undefined}
          onPointerDown={stop}
          onClick={(event) => {
            event.stopPropagation();
            if (event.target === event.currentTarget) onClose();
          }}
          className="covers-window z-50 flex animate-appear items-center justify-center bg-black/85"
        >
          <Dialog.Title className="sr-only">{alt}</Dialog.Title>
          {/* On white, which drawings without a ground of their own are made for. */}
          <img src={src} alt={alt} className="max-h-[90vh] max-w-[90vw] bg-white object-contain" />
          {caption && (
            <p className="absolute inset-x-16 bottom-2 truncate text-center text-ink-soft text-sm">
              {caption}
            </p>
          )}
          <Dialog.Close
            aria-label="Close"
            className="absolute top-4 right-4 grid size-9 place-items-center rounded-md text-ink text-lg hover:bg-white/15"
          >
            ✕
          </Dialog.Close>
        </Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/** The viewer often belongs to a node, but what happens in it is not for the canvas. */
function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}
