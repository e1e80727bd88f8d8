import { ZoomIn } from 'lucide-react';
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
        className="-outline-offset-2 relative block h-35 w-full bg-ground"
      >
        <img
          src={mediaImageUrl(image, true)}
          alt={fileName}
          loading="lazy"
          className="size-full object-contain"
        />
        <ZoomIn
          aria-hidden
          className="absolute bottom-2 left-2 size-6 rounded-md bg-ground/80 p-1 opacity-0 group-hover/card:opacity-100"
        />
      </button>
      <ImageActionButtons
        imageRef={{ filePath, projectId, fileName, title: fileName, isSvg: type === 'svg' }}
        className="absolute top-2 right-2 rounded-md bg-ground/80 opacity-0 focus-within:opacity-100 group-hover/card:opacity-100 has-data-[state=open]:opacity-100"
      />
      <div className="flex flex-col gap-1.5 px-3 py-2.5">
        <p title={fileName} className="truncate text-sm">
          {fileName}
        </p>
        <p className="flex items-center justify-between text-ink-faint text-xs">
          <TintedBadge color={color}>
            <span className="uppercase">{label}</span>
          </TintedBadge>
          {size > 0 && <span className="tabular-nums">{formatBytes(size, 1, 'B')}</span>}
        </p>
        <p title={projectName} className="truncate text-ink-faint text-xs">
          {projectName}
        </p>
      </div>
    </li>
  );
}
