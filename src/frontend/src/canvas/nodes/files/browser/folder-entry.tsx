/*
 * Turns one raw line of a folder's listing into a row: a button for a folder, a draggable item for
 * a file. A file whose line tells no size and date is shown but cannot be dragged. The payload
 * made here is what the canvas reads when the file is dropped.
 */
import { File, Folder, Image } from 'lucide-react';
import type { DragEvent, PointerEvent } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { describeDrag, readListedEntry } from './listed-entry.js';

type FolderEntryProps = {
  item: string;
  folder: string;
  projectId?: string;
  onOpen: (folderName: string) => void;
};

const ROW = 'nodrag nopan flex w-full items-center gap-2 rounded-sm px-2 py-1 text-left hover:bg-raised';

/** Folders open with a press; files are dragged onto the canvas. */
export function FolderEntry({ item, folder, projectId, onOpen }: FolderEntryProps) {
  const { name, isFolder, isImage } = readListedEntry(item);
  if (isFolder) {
    return (
      <li>
        <button type="button" title={item} onClick={() => onOpen(name)} className={ROW}>
          <Folder aria-hidden className="size-3.5 shrink-0 text-(--node-hue)" />
          <span className="truncate">{name}</span>
        </button>
      </li>
    );
  }

  // Null for a line like "secret (Error accessing)"; the row is then not draggable and gets no
  // grab cursor.
  const payload = describeDrag(item, folder, projectId);
  const Icon = isImage ? Image : File;
  function onDragStart({ dataTransfer }: DragEvent): void {
    dataTransfer.setData('application/json', JSON.stringify(payload));
    dataTransfer.effectAllowed = 'copy';
  }
  return (
    <li
      title={item}
      draggable={payload !== null}
      onDragStart={onDragStart}
      onPointerDown={stop}
      onPointerMove={stop}
      onPointerUp={stop}
      className={classNames(ROW, payload && 'cursor-grab', isImage && 'text-info')}
    >
      <Icon aria-hidden className="size-3.5 shrink-0" />
      <span className="truncate">{name}</span>
    </li>
  );
}

/** Dragging a file must not move the node. */
function stop(event: PointerEvent): void {
  // The default action is not prevented, so the browser still starts its own drag of the row.
  event.stopPropagation();
}
