/*
 * Lets the user pick one image from the media library and hands it to the caller. The images read
 * from the server pass through `filterImages` with a filter the caller owns, so what was typed or
 * chosen can outlast the dialog. The filter bar gets the full list while the grid gets only what
 * the filter leaves.
 */
import { ImageOff } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Dialog } from '#lib/ui/dialog.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import type { MediaLibrary, MediaLibraryImage } from '#shared/projects/media-library.js';
import { ImageFilterBar } from './image-filter-bar.js';
import { ImageGrid } from './image-grid.js';
import { filterImages, type MediaFilter } from './media-image.js';

type MediaLibraryDialogProps = {
  filter: MediaFilter;
  onFilterChange: (filter: MediaFilter) => void;
  onClose: () => void;
  onSelect: (image: MediaLibraryImage) => void;
};

export function MediaLibraryDialog({ filter, onFilterChange, onClose, onSelect }: MediaLibraryDialogProps) {
  // Once there is data, an error no longer takes the place of the images. Until then the list
  // counts as empty, so the footer reads "0 images" while loading.
  const { data, error, isLoading, reload } = useAnswer<MediaLibrary>('/api/media/library');
  const images = data?.images ?? [];
  const shown = filterImages(images, filter);

  // The image is handed over before the dialog asks to be closed, so one click both chooses and
  // ends the dialog.
  function select(image: MediaLibraryImage): void {
    onSelect(image);
    onClose();
  }

  return (
    <Dialog
      isOpen
      width="large"
      title="Insert from Media Library"
      onClose={onClose}
      footer={
        <p className="mr-auto text-ink-faint text-sm">
          {shown.length} {shown.length === 1 ? 'image' : 'images'} · click to insert
        </p>
      }
    >
      <ImageFilterBar images={images} filter={filter} onChange={onFilterChange} />
      {isLoading ? (
        <LoadingState />
      ) : error && !data ? (
        <ErrorState message="Failed to load media library" onRetry={() => void reload()} />
      ) : shown.length > 0 ? (
        <ImageGrid images={shown} onSelect={select} />
      ) : (
        <EmptyState
          icon={<ImageOff />}
          title={images.length === 0 ? 'No images in your library yet.' : 'No images match your filters.'}
        />
      )}
    </Dialog>
  );
}
