/*
 * Shows the images of the library as a screen that can be searched, filtered and sorted, with a
 * viewer that opens over it. One answer from the server feeds it all: the list is sorted, then
 * filtered, and the result goes to both the grid and the viewer, so the viewer steps through just
 * what the grid shows, in the same order. Counts and project choices come from the unfiltered list
 * instead. Filter, order and the viewed image are state of this component and are lost when it
 * unmounts.
 */
import { ImageOff } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Choice } from '#lib/ui/choice.js';
import { classNames } from '#lib/ui/class-names.js';
import { FilterBar } from '#lib/ui/filter-bar.js';
import { RefreshButton } from '#lib/ui/refresh-button.js';
import { Screen } from '#lib/ui/screen.js';
import { SearchField } from '#lib/ui/search-field.js';
import { Select } from '#lib/ui/select.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { countOf } from '#lib/words/count-of.js';
import type { MediaLibrary, MediaLibraryImage } from '#shared/projects/media-library.js';
import { MediaGrid } from './media-grid.js';
import { ALL, filterImages, listProjects, type MediaFilter, ORDERS, sortImages } from './media-image.js';
import { countMediaTypes } from './media-types.js';
import { MediaViewer } from './media-viewer.js';

/** Every image of the profile, whichever project it lies in. */
export function MediaLibraryView() {
  // `data` decides what the screen shows: loading and error states appear only while there is
  // none, so a rescan leaves the old images in place. The error also goes to `Screen` through
  // `answers`, together with the way to reload.
  const { data, error, isLoading, reload } = useAnswer<MediaLibrary>('/api/media/library');
  const [filter, setFilter] = useState<MediaFilter>({ search: '', type: ALL, projectId: ALL });
  // The image in the viewer, or null while the viewer is closed. It is the object that was
  // clicked, not a position, so a change of order or a rescan does not swap it for another.
  const [viewed, setViewed] = useState<MediaLibraryImage | null>(null);
  const images = data?.images ?? [];
  const [order, setOrder] = useState('newest');
  // Everything below that shows images must take this list and not `images`. Otherwise the arrow
  // keys in the viewer would lead to pictures the grid leaves out.
  const shown = filterImages(sortImages(images, order), filter);
  // Said only when the filter hides something: with 2 of 3 images left the description ends in " ·
  // 2 shown", with 3 of 3 nothing is added.
  const shownCount = shown.length < images.length ? ` · ${shown.length.toLocaleString()} shown` : '';
  // Taken from all images and not from the shown ones. Otherwise choosing one project would remove
  // the others from the list, and with fewer than two the choice itself would disappear.
  const projects = listProjects(images);
  // Replaces the given fields and keeps the rest: `change({ type: 'svg' })` leaves the search and
  // the project as they are. It builds on the filter of the current render, so two calls in one
  // event would keep only the second one's fields.
  const change = (fields: Partial<MediaFilter>) => setFilter({ ...filter, ...fields });

  // Two kinds of empty are told apart here: a library without images offers the way to the canvas,
  // while a filter without matches only says so. The selects for project and order appear only
  // when there are at least two projects or images to choose between.
  return (
    <Screen
      title="Media Library"
      answers={[{ data, error, reload }]}
      description={
        data
          ? `${countOf(images.length, 'image')} across all projects${shownCount}`
          : 'Images across all projects'
      }
      actions={<RefreshButton title="Rescan" isLoading={isLoading} onClick={reload} />}
    >
      {!data && isLoading && <LoadingState label="Scanning images…" />}
      {!data && error && (
        <ErrorState title="Your images could not be loaded" message={error} onRetry={reload} />
      )}
      {data && (
        <>
          <FilterBar label="Filter images">
            <Choice
              label="Origin"
              isLabelHidden
              options={countMediaTypes(images)}
              value={filter.type}
              onChange={(type) => change({ type })}
            />
            {/* They wrap together, so that the search never ends up in a row of its own. */}
            <div
              className={classNames(
                'flex min-w-0 grow items-center gap-2',
                projects.length > 1 ? 'basis-96' : 'basis-64',
              )}
            >
              {projects.length > 1 && (
                <Select
                  label="Project"
                  isLabelHidden
                  isSmall
                  className="w-36"
                  value={filter.projectId}
                  options={[{ value: ALL, label: 'All projects' }, ...projects]}
                  onChange={(projectId) => change({ projectId })}
                />
              )}
              <SearchField
                label="Search filenames"
                placeholder="Search filenames…"
                isSmall
                value={filter.search}
                onChange={(search) => change({ search })}
                className="grow"
              />
              {images.length > 1 && (
                <Select
                  label="Order"
                  isLabelHidden
                  isSmall
                  options={ORDERS}
                  value={order}
                  onChange={setOrder}
                />
              )}
            </div>
          </FilterBar>
          {shown.length === 0 ? (
            <EmptyState
              icon={<ImageOff />}
              title={
                images.length === 0
                  ? 'No images yet. Generate or paste an image on a Flows canvas, or render an SVG.'
                  : 'No images match these filters.'
              }
              action={
                images.length === 0 && (
                  <Button look="primary" onClick={() => openView('flows')}>
                    Open the canvas
                  </Button>
                )
              }
            />
          ) : (
            <MediaGrid images={shown} onOpen={setViewed} />
          )}
        </>
      )}
      {viewed && (
        <MediaViewer image={viewed} images={shown} onShow={setViewed} onClose={() => setViewed(null)} />
      )}
    </Screen>
  );
}
