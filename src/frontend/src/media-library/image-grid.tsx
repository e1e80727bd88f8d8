/*
 * Shows images as square tiles that load their thumbnails lazily and report a click through
 * `onSelect`.
 */
import { joinFacts } from '#lib/words/join-facts.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { mediaImageUrl } from './media-image.js';

type ImageGridProps = { images: MediaLibraryImage[]; onSelect: (image: MediaLibraryImage) => void };

/**
 * The key joins project and path, because two projects may each have an "images/logo.png" and the
 * path alone would then occur twice. The thumbnail address carries the file's `mtime`, so a
 * rewritten file is fetched anew, while the key stays the same and the tile is kept.
 */
export function ImageGrid({ images, onSelect }: ImageGridProps) {
  return (
    // Goes by the window, as the dialog around it does.
    <ul className="grid grid-cols-3 gap-2 lg:grid-cols-4">
      {images.map((image) => (
        <li key={`${image.projectId}/${image.filePath}`}>
          <button
            type="button"
            title={joinFacts(image.fileName, image.projectName)}
            onClick={() => onSelect(image)}
            className="group/tile relative block aspect-square w-full overflow-hidden rounded-md border border-line bg-ground hover:border-sun"
          >
            <img
              src={mediaImageUrl(image, true)}
              alt={image.fileName}
              loading="lazy"
              className="size-full object-cover"
            />
            <span
              aria-hidden
              className="absolute inset-x-0 bottom-0 truncate bg-ground/80 px-2 py-1 text-left text-xs opacity-0 group-hover/tile:opacity-100"
            >
              {image.fileName}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}
