import {
  Check,
  Copy,
  Download,
  FolderOpen,
  LoaderCircle,
  type LucideIcon,
  TriangleAlert,
} from 'lucide-react';
import type { ComponentProps, SyntheticEvent } from 'react';
import { classNames } from '../../../lib/class-names.js';
import { Menu } from '../../../lib/ui/menu.js';
import { NodeButton } from '../kit/node-button.js';
import { canUseImageActions, hasDesktopImageActions, type ImageRef } from '../preview/image-file.js';
import { copyImage, revealImage, saveImage } from './image-actions.js';
import { useImageAction } from './use-image-action.js';

type ImageActionButtonsProps = { imageRef: ImageRef; className?: string };

/** Copy, save and find an image; nothing of it is there in a plain browser. */
export function ImageActionButtons({ imageRef, className }: ImageActionButtonsProps) {
  const { running, isCopied, error, run } = useImageAction();
  if (!hasDesktopImageActions()) return null;
  const save = (format?: 'svg' | 'png') => run('export', () => saveImage(imageRef, format));
  const saveButton = {
    icon: Download,
    isRunning: running === 'export',
    disabled: running !== null,
  };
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
        title="Copy image to clipboard"
        icon={isCopied ? Check : Copy}
        iconClass={isCopied ? 'text-good' : undefined}
        isRunning={running === 'copy'}
        disabled={running !== null}
        onClick={() => void run('copy', () => copyImage(imageRef))}
      />
      {imageRef.isSvg ? (
        <Menu
          align="end"
          trigger={<ActionButton {...saveButton} title="Save image…" />}
          entries={[
            { label: 'Save as SVG', onSelect: () => void save('svg') },
            { label: 'Save as PNG', onSelect: () => void save('png') },
          ]}
        />
      ) : (
        <ActionButton {...saveButton} title="Save image to disk…" onClick={() => void save()} />
      )}
      {canUseImageActions(imageRef) && (
        <ActionButton
          title="Open containing folder"
          icon={FolderOpen}
          isRunning={running === 'reveal'}
          disabled={running !== null}
          onClick={() => void run('reveal', () => revealImage(imageRef))}
        />
      )}
    </div>
  );
}

type ActionButtonProps = ComponentProps<typeof NodeButton> & {
  title: string;
  icon: LucideIcon;
  iconClass?: string;
  isRunning: boolean;
};

function ActionButton({ title, icon: Icon, iconClass, isRunning, ...rest }: ActionButtonProps) {
  return (
    <NodeButton look="quiet" className="px-1!" title={title} aria-label={title} {...rest}>
      {isRunning ? (
        <LoaderCircle aria-hidden className="animate-spin" />
      ) : (
        <Icon aria-hidden className={iconClass} />
      )}
    </NodeButton>
  );
}

function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}
