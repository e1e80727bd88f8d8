/*
 * Shows a toolbar that copies, saves or reveals one image, and the error of an action that failed.
 * Each button hands its work to `run` of `useImageAction`, and the state that comes back decides
 * how all of them look.
 */
import {
  Check,
  Copy,
  Download,
  FolderOpen,
  LoaderCircle,
  type LucideIcon,
  TriangleAlert,
} from 'lucide-react';
import type { SyntheticEvent } from 'react';
import { classNames } from '../../../lib/class-names.js';
import { Menu } from '../../../lib/ui/menu.js';
import { NodeIconButton } from '../kit/node-icon-button.js';
import { canUseImageActions, hasDesktopImageActions, type ImageRef } from '../preview/image-file.js';
import { copyImage, revealImage, saveImage } from './image-actions.js';
import { type ImageAction, useImageAction } from './use-image-action.js';

type ImageActionButtonsProps = { imageRef: ImageRef; className?: string };

/** Copy, save and find an image; nothing of it is there in a plain browser. */
export function ImageActionButtons({ imageRef, className }: ImageActionButtonsProps) {
  const { running, isCopied, error, run } = useImageAction();
  // Has to stay below the hook, which must run on every render. The answer is read anew per render
  // and not watched, so a desktop bridge that turns up later shows with the next render.
  if (!hasDesktopImageActions()) return null;
  // Both formats run under the one name `export`, so the single save button shows the progress of
  // either. The format stays undefined for an image that is no SVG.
  const save = (format?: 'svg' | 'png') => run('export', () => saveImage(imageRef, format));
  // One action at a time: while `copy` runs, the copy button turns into a spinner and the save and
  // reveal buttons are disabled without one.
  const look = (action: ImageAction, icon: LucideIcon) => ({
    icon: running === action ? LoaderCircle : icon,
    isBusy: running === action,
    disabled: running !== null,
  });
  const saveLook = look('export', Download);
  return (
    <div
      role="toolbar"
      aria-label="Image actions"
      onPointerDown={stop}
      onClick={stop}
      onKeyDown={stop}
      className={classNames('nodrag nopan flex items-center gap-0.5', className)}
    >
      {error && (
        <span
          role="alert"
          title={error}
          className="flex max-w-40 items-center gap-1 rounded-sm bg-bad/15 px-1.5 py-0.5 text-bad text-xs"
        >
          <TriangleAlert aria-hidden className="size-3 shrink-0" />
          <span className="truncate">{error}</span>
        </span>
      )}
      <NodeIconButton
        {...look('copy', isCopied ? Check : Copy)}
        label="Copy image to clipboard"
        className={isCopied ? 'px-1! text-good!' : 'px-1!'}
        onClick={() => void run('copy', () => copyImage(imageRef))}
      />
      {imageRef.isSvg ? (
        <Menu
          align="end"
          trigger={<NodeIconButton {...saveLook} label="Save image…" />}
          entries={[
            { label: 'Save as SVG', onSelect: () => void save('svg') },
            { label: 'Save as PNG', onSelect: () => void save('png') },
          ]}
        />
      ) : (
        <NodeIconButton {...saveLook} label="Save image to disk…" onClick={() => void save()} />
      )}
      {canUseImageActions(imageRef) && (
        <NodeIconButton
          {...look('reveal', FolderOpen)}
          label="Open containing folder"
          onClick={() => void run('reveal', () => revealImage(imageRef))}
        />
      )}
    </div>
  );
}

/**
 * Keeps presses, clicks and keys in the toolbar from the handlers of the node and canvas around
 * it. React passes events up the component tree, so those from a menu drawn elsewhere in the page
 * would come through here as well. The default action is left alone, so Enter still presses a
 * button.
 */
function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}
