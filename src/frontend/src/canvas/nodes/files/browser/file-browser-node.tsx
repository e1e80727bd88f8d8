/*
 * Shows the listing of one workspace folder in a node and lets the user walk through the folders.
 * The node's data is the shared state: a press writes a new currentPath, useFolderListing lists
 * that folder because the path changed and writes status and entries back, and the component draws
 * what it finds there. Entries are shown only when the status is neither loading nor error.
 */
import { ArrowUp, Folder, RefreshCw } from 'lucide-react';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';
import { NodeShell } from '../../kit/node-shell.js';
import { RenamableHeader } from '../../kit/renamable-header.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { FolderEntry } from './folder-entry.js';
import { joinPath, parentPath } from './folder-path.js';
import { type FileBrowserData, useFolderListing } from './use-folder-listing.js';
import './file-browser-node.css';

/** A folder of the workspace, whose files can be dragged onto the canvas. It takes no part in conversations. */
export function FileBrowserNode({ id, data, selected }: CanvasNodeProps<FileBrowserData>) {
  const canvas = useCanvas();
  // The hook lists by itself when the node appears and when the path changes; the function it
  // returns serves the refresh button.
  const reload = useFolderListing(id, data);
  const { currentPath = '', status, errorMessage, itemsInternal: items = [], projectId } = data;
  // Null turns the upward button off, as for "." or "/code". With an empty path the parent is ".",
  // so the button also leads out of a node that has no folder yet.
  const parent = parentPath(currentPath);
  // Writing the path is enough to load the folder. The status is reset along with it, so an error
  // of the former folder does not stay on view.
  const show = (path: string) => canvas.updateNodeData(id, { currentPath: path, status: 'idle' });
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.file} minWidth={250} minHeight={200}>
      <RenamableHeader {...{ id, data }} icon={Folder} title="File Browser" />
      <div className="flex shrink-0 items-center gap-1 px-2 py-1 text-ink-faint text-xs">
        <NodeIconButton
          icon={ArrowUp}
          label="Up one level"
          disabled={parent === null}
          onClick={() => parent !== null && show(parent)}
        />
        <span title={currentPath} className="min-w-0 flex-1 truncate">
          Path: {currentPath || '(No path selected)'}
        </span>
        <NodeIconButton icon={RefreshCw} label="Refresh list" onClick={() => void reload()} />
      </div>
      <div className="nowheel max-h-80 min-h-25 flex-auto overflow-y-auto border-line border-t p-1 text-ink-soft text-xs group-data-sized/node:max-h-none group-data-sized/node:flex-1">
        {status === 'loading' && <p className="p-2">Loading...</p>}
        {status === 'error' && (
          <p role="alert" className="break-words p-2 text-bad">
            Error: {errorMessage || 'Failed to list.'}
          </p>
        )}
        {status !== 'loading' && status !== 'error' && items.length === 0 && (
          <p className="p-2 text-ink-faint">(Directory is empty or inaccessible)</p>
        )}
        {status !== 'loading' && status !== 'error' && (
          <ul>
            {items.map((item) => (
              <FolderEntry
                key={item}
                item={item}
                folder={currentPath}
                projectId={projectId}
                onOpen={(name) => show(joinPath(currentPath, name))}
              />
            ))}
          </ul>
        )}
      </div>
    </NodeShell>
  );
}
