/*
 * Shows a location as a row of buttons, one for each name on the way down, followed by the page
 * title and a move button where the caller supplies them. It keeps no state: a click hands the
 * chosen location to `onBreadcrumbChange`, and the caller decides what comes of it.
 */
import { ChevronRight, FileText, Folder, FolderInput, FolderOpen } from 'lucide-react';
import { Fragment } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { keyOf, locationOf, namesOf } from './locations.js';
import type { Location } from './notebook-requests.js';

type NotebookBreadcrumbBarProps = {
  breadcrumb: Location;
  pageTitle: string;
  onBreadcrumbChange: (location: Location) => void;
  /** Null without a page. */
  onMove: (() => void) | null;
};

/** Where the open page lies, else where the user is, with a way to each folder around it. */
export function NotebookBreadcrumbBar({
  breadcrumb,
  pageTitle,
  onBreadcrumbChange,
  onMove,
}: NotebookBreadcrumbBarProps) {
  const names = namesOf(breadcrumb);
  if (names.length === 0) {
    return (
      <p className="truncate text-ink-faint text-sm">
        No folder selected — pick one from the left to view its pages.
      </p>
    );
  }
  return (
    <nav aria-label="Location" className="flex min-w-0 items-center gap-1 overflow-x-auto text-sm">
      {names.map((name, index) => {
        // The way down to this level, itself included: for Boats, River, Old, the button at index
        // 1 leads to ['Boats', 'River'].
        const place = names.slice(0, index + 1);
        // Depth alone picks the icon. The second level has the open folder, and deeper ones have
        // the plain folder again, dimmed below to tell them from the first.
        const Icon = index === 1 ? FolderOpen : Folder;
        // The key is made from the whole way down, since a subfolder may bear the same name as the
        // folder around it.
        return (
          <Fragment key={keyOf(place)}>
            {index > 0 && <Separator />}
            <button
              type="button"
              title="Navigate to this level"
              onClick={() => onBreadcrumbChange(locationOf(breadcrumb.identity, place))}
              className="flex shrink-0 items-center gap-1.5 whitespace-nowrap rounded-sm px-1.5 py-1 text-ink-soft hover:bg-raised hover:text-ink"
            >
              <Icon aria-hidden className={classNames('size-4 text-ink-faint', index > 1 && 'opacity-60')} />
              <span className="truncate">{name}</span>
            </button>
          </Fragment>
        );
      })}
      {pageTitle && (
        <>
          <Separator />
          <span className="flex shrink-0 items-center gap-1.5 whitespace-nowrap px-1.5 py-1">
            <FileText aria-hidden className="size-4 text-ink-faint" />
            {pageTitle}
          </span>
        </>
      )}
      {onMove && (
        <IconButton label="Move to another folder" size="small" onClick={onMove}>
          <FolderInput />
        </IconButton>
      )}
    </nav>
  );
}

function Separator() {
  return <ChevronRight aria-hidden className="size-3.5 shrink-0 text-ink-faint" />;
}
