/*
 * Draws a small toolbar that copies, saves or reveals one image, and draws nothing where the
 * desktop's image actions are missing. Every press goes through `run` of one shared hook, which is
 * handed `setError` for its failures, so a single message beside the buttons serves all actions.
 * What a button shows while its action is under way comes from the same hook.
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
import { type ComponentProps, type SyntheticEvent, useEffect, useState } from 'react';
import { IconButton } from '../ui/button.js';
import { classNames } from '../ui/class-names.js';
import { Menu } from '../ui/menu.js';
import { copyImage, revealImage, saveImage } from './image-actions.js';
import { canUseImageActions, hasDesktopImageActions, type ImageRef } from './image-file.js';
import { type ImageAction, useImageAction } from './use-image-action.js';

const ERROR_SHOWN_MS = 3000;

type ImageActionButtonsProps = { imageRef: ImageRef; className?: string };

/** Copy, save and find an image; nothing of it is there in a plain browser. */
export function ImageActionButtons({ imageRef, className }: ImageActionButtonsProps) {
  const [error, setError] = useState<string | null>(null);
  const { isRunning, isCopied, run } = useImageAction(setError);
  // A new message clears the timer of the one before, so each gets its full 3000 ms. Setting an
  // equal text again changes no state and does not restart the timer.
  useEffect(() => {
    if (!error) return;
    const timer = setTimeout(() => setError(null), ERROR_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [error]);
  // This has to come after the hooks above, as React needs the same hooks in the same order on
  // every render.
  if (!hasDesktopImageActions()) return null;
  // Without a format, as for pictures that are not SVG, the choice is left to `saveImage`.
  const save = (format?: 'svg' | 'png') => run('export', () => saveImage(imageRef, format));
  // The spinner depends on the button's own action, while `disabled` names no action and so is the
  // same for all buttons.
  const look = (action: ImageAction, icon: LucideIcon) => ({
    icon,
    isRunning: isRunning(action),
    disabled: isRunning(),
  });
  // The menu's trigger and the plain button both stand for `export`, so they share one look.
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
      <ActionButton
        {...look('copy', isCopied ? Check : Copy)}
        label="Copy image to clipboard"
        className={isCopied ? 'text-good' : undefined}
        onClick={() => void run('copy', () => copyImage(imageRef))}
      />
      {imageRef.isSvg ? (
        <Menu
          align="end"
          trigger={<ActionButton {...saveLook} label="Save image…" />}
          entries={[
            { label: 'Save as SVG', onSelect: () => void save('svg') },
            { label: 'Save as PNG', onSelect: () => void save('png') },
          ]}
        />
      ) : (
        <ActionButton {...saveLook} label="Save image to disk…" onClick={() => void save()} />
      )}
      {canUseImageActions(imageRef) && (
        <ActionButton
          {...look('reveal', FolderOpen)}
          label="Open containing folder"
          onClick={() => void run('reveal', () => revealImage(imageRef))}
        />
      )}
    </div>
  );
}

type ActionButtonProps = ComponentProps<typeof IconButton> & { icon: LucideIcon; isRunning: boolean };

/**
 * `className` is taken out of `rest` because the spread below would otherwise replace the fixed
 * size classes instead of adding to them.
 */
function ActionButton({ icon, isRunning, className, ...rest }: ActionButtonProps) {
  const Icon = isRunning ? LoaderCircle : icon;
  return (
    <IconButton size="small" className={classNames('h-6! [&_svg]:size-3.5', className)} {...rest}>
      <Icon aria-hidden className={isRunning ? 'animate-spin' : undefined} />
    </IconButton>
  );
}

/** The buttons often lie on something that can be pressed or dragged itself. */
function stop(event: SyntheticEvent): void {
  // This runs as the event bubbles up, so the button inside has already had it; only the handlers
  // of elements around the toolbar miss it.
  event.stopPropagation();
}
