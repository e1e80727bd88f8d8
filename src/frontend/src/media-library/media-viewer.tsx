/*
 * Shows one library image in the full-window viewer and works out its neighbours from the list it
 * is given. It keeps no state of its own: a step to a neighbour calls `onShow`, and the parent
 * renders it again with the new image.
 */
import { ArrowRight } from 'lucide-react';
import { ImageActionButtons } from '#lib/images/image-action-buttons.js';
import { ImageViewer } from '#lib/images/image-viewer.js';
import { Button } from '#lib/ui/button.js';
import { raise } from '#lib/window/window-events.js';
import { formatMoment } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { useProjects } from '../projects/project-list.js';
import { mediaImageUrl, refToImage } from './media-image.js';

type MediaViewerProps = {
  image: MediaLibraryImage;
  /** Among which it stands. */
  images: MediaLibraryImage[];
  onShow: (image: MediaLibraryImage) => void;
  onClose: () => void;
};

/** One picture in the whole window, with what can be done with it. The arrow keys lead to its neighbours. */
export function MediaViewer({ image, images, onShow, onClose }: MediaViewerProps) {
  const { projectId, projectName, fileName, mtime } = image;
  const { data: projects } = useProjects();
  // Compared by path and project, since two projects may each hold a file at the same path.
  // Comparing the objects themselves would fail once the list has been read anew.
  const place = images.findIndex(
    ({ filePath, projectId }) => filePath === image.filePath && projectId === image.projectId,
  );
  // Outside the list an index gives undefined, and then no handler is passed on. For the first
  // image, at place 0, `images[-1]` leaves `onPrevious` undefined.
  const [previous, next] = [images[place - 1], images[place + 1]];
  // The date is left out when `mtime` is 0. The button to the project appears only once the
  // projects are loaded and the image's project is among them.
  return (
    <ImageViewer
      src={mediaImageUrl(image)}
      alt={fileName}
      caption={joinFacts(fileName, projectName)}
      onPrevious={previous && (() => onShow(previous))}
      onNext={next && (() => onShow(next))}
      onClose={onClose}
      actions={
        <>
          {mtime > 0 && <span className="mr-2 text-ink-soft text-sm">{formatMoment(mtime)}</span>}
          <ImageActionButtons imageRef={refToImage(image)} />
          {projects?.some(({ id }) => id === projectId) && (
            <Button
              size="small"
              look="quiet"
              onClick={() => raise('kestrelbay:open-project-graph', { projectId })}
            >
              Open its project <ArrowRight />
            </Button>
          )}
        </>
      }
    />
  );
}
