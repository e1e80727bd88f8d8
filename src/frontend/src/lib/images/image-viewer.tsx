import { ChevronLeft, ChevronRight } from 'lucide-react';
import { Dialog } from 'radix-ui';
import { type KeyboardEvent, type MouseEvent, type ReactNode, type SyntheticEvent, useState } from 'react';
import { classNames } from '../ui/class-names.js';
import { Content } from '../ui/dialog.js';

type ImageViewerProps = {
  src: string;
  alt: string;
  /** Stands below the image. */
  caption?: string;
  /** Stand above the image. */
  actions?: ReactNode;
  /** Given where the image is one of several. */
  onPrevious?: () => void;
  onNext?: () => void;
  onClose: () => void;
};

/** The whole window for one image. Any press beside it, and Escape, close it. */
export function ImageViewer({ src, alt, caption, actions, onPrevious, onNext, onClose }: ImageViewerProps) {
  const turnByKey = ({ key }: KeyboardEvent) => {
    if (key === 'ArrowLeft') onPrevious?.();
    if (key === 'ArrowRight') onNext?.();
  };
  return (
    <Dialog.Root open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <Dialog.Portal>
        <Content
          aria-describedby={undefined}
          onPointerDown={stop}
          onKeyDown={turnByKey}
          onClick={(event) => {
            event.stopPropagation();
            if (event.target === event.currentTarget) onClose();
          }}
          className="covers-window z-50 flex animate-appear items-center justify-center bg-black/85"
        >
          <Dialog.Title className="sr-only">{alt}</Dialog.Title>
          {/* The image stands on white: drawings without a ground of their own are made for that. */}
          <ZoomedImage key={src} src={src} alt={alt} />
          {onPrevious && (
            <Turn label="Previous picture" className="left-4" onClick={onPrevious}>
              <ChevronLeft />
            </Turn>
          )}
          {onNext && (
            <Turn label="Next picture" className="right-4" onClick={onNext}>
              <ChevronRight />
            </Turn>
          )}
          {actions && (
            <div className="absolute top-4 right-16 flex h-9 items-center gap-1 rounded-md bg-black/60 px-2">
              {actions}
            </div>
          )}
          {caption && (
            <p className="absolute inset-x-16 bottom-2 truncate text-center text-ink-soft text-sm">
              {caption}
            </p>
          )}
          <Dialog.Close
            aria-label="Close"
            className="absolute top-4 right-4 grid size-9 place-items-center rounded-md bg-black/60 text-ink text-lg hover:bg-white/15"
          >
            ✕
          </Dialog.Close>
        </Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/** A press enlarges the picture at the place that was pressed, and moving the pointer then leads over it. */
function ZoomedImage({ src, alt }: Pick<ImageViewerProps, 'src' | 'alt'>) {
  const [origin, setOrigin] = useState<string | null>(null);
  const findPlace = ({ clientX, clientY }: MouseEvent) =>
    `${(100 * clientX) / window.innerWidth}% ${(100 * clientY) / window.innerHeight}%`;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard has the window's own zoom
    <img
      src={src}
      alt={alt}
      onClick={(event) => setOrigin(origin ? null : findPlace(event))}
      onMouseMove={(event) => origin && setOrigin(findPlace(event))}
      style={origin ? { transform: 'scale(2.5)', transformOrigin: origin } : undefined}
      className={classNames(
        // Leaves room for the actions above it and the caption below.
        'max-h-[calc(100%-7.5rem)] max-w-[86vw] bg-white object-contain',
        origin ? 'cursor-zoom-out' : 'cursor-zoom-in',
      )}
    />
  );
}

type TurnProps = { label: string; className: string; onClick: () => void; children: ReactNode };

function Turn({ label, className, onClick, children }: TurnProps) {
  return (
    <button
      type="button"
      aria-label={label}
      onClick={onClick}
      className={classNames(
        'absolute top-1/2 grid size-11 place-items-center rounded-full bg-black/50 text-ink hover:bg-white/15',
        className,
      )}
    >
      {children}
    </button>
  );
}

/** The viewer often belongs to a node, but what happens in it is not for the canvas. */
function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}
