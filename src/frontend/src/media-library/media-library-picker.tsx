import { useState } from 'react';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { ALL, type MediaFilter } from './media-image.js';
import { MediaLibraryDialog } from './media-library-dialog.js';

type MediaLibraryPickerProps = {
  open: boolean;
  onClose: () => void;
  onSelect: (image: MediaLibraryImage) => void;
};

/** Lets the user choose one of their images. What becomes of it is up to the caller. */
export function MediaLibraryPicker({ open, ...rest }: MediaLibraryPickerProps) {
  // Stays for the next opening, when the images are read anew.
  const [filter, setFilter] = useState<MediaFilter>({ search: '', type: ALL, projectId: ALL });
  return open ? <MediaLibraryDialog filter={filter} onFilterChange={setFilter} {...rest} /> : null;
}
