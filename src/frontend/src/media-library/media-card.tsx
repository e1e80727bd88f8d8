import type { MediaLibraryImage } from '../../../shared/media-library.js';
import { formatBytes } from '../lib/format-bytes.js';
import { ImageActionButtons } from '../lib/images/image-action-buttons.js';
import { TintedBadge } from '../lib/ui/tinted-badge.js';
import { mediaImageUrl } from './media-image.js';
import { describeMediaType } from './media-types.js';

type MediaCardProps = { image: MediaLibraryImage; onOpen: (image: MediaLibraryImage) => void };

export function MediaCard({ image, onOpen }: MediaCardProps) {
  const { fileName, filePath, projectId, projectName, type, size } = image;
  const { label, color } = describeMediaType(type);
  return (
    <li className="group/card relative overflow-hidden rounded-lg border border-line bg-panel hover:border-line-strong">
      <button
        type="button"
        title="Click to view full size"
        onClick={() => onOpen(image)}
        className="-outline-offset-2 relative block aspect-[4/3] w-full bg-ground"
      >
        <img
          src={mediaImageUrl(image, true)}
          alt={fileName}
          loading="lazy"
          className="size-full object-contain"
        />
      </button>
      <ImageActionButtons
        imageRef={{ filePath, projectId, fileName, title: fileName, isSvg: type === 'svg' }}
        className="absolute top-2 right-2 rounded-md bg-ground/80 opacity-0 focus-within:opacity-100 group-hover/card:opacity-100 has-data-[state=open]:opacity-100"
      />
      {/* The picture under it is still the button. */}
      <div className="pointer-events-none absolute inset-x-0 bottom-0 flex flex-col gap-1 bg-ground/85 px-3 py-2 opacity-0 group-focus-within/card:opacity-100 group-hover/card:opacity-100">
        <p className="truncate text-sm">{fileName}</p>
        <p className="flex items-center gap-2 text-ink-soft text-xs">
          <TintedBadge color={color}>
            <span className="uppercase">{label}</span>
          </TintedBadge>
          <span className="min-w-0 flex-1 truncate">{projectName}</span>
          {size > 0 && <span className="tabular-nums">{formatBytes(size, 1, 'B')}</span>}
        </p>
      </div>
    </li>
  );
}
