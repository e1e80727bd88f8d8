/*
 * Builds the actions of one row from the subfolder, the type of the file and what is under way
 * with it. The order matters to the callers, since the first action is also what a click on the
 * row or the Enter key runs.
 */
import { Eye, FolderInput, Trash2, Waypoints } from 'lucide-react';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import type { SourceFile } from '#shared/memory/memory-sources.js';
import type { SourceRay } from '../sources/memory-source.js';
import { openGraphFile } from './project-actions.js';
import type { FileActions } from './use-file-actions.js';

type ListOptions = { ray: SourceRay; file: SourceFile; actions: FileActions; onView: () => void };

/** What can be done with a file, by the folder that it lies in; what fits best comes first. */
export function listFileActions({ ray, file, actions, onView }: ListOptions): RowAction[] {
  const view: RowAction = { label: 'VIEW', icon: <Eye />, onSelect: onView };
  const isDeleting = actions.isDeleting(ray, file);
  // The label doubles as the React key of the button in the card, so no two actions of a row may
  // share one.
  const remove: RowAction = {
    label: isDeleting ? 'DELETING...' : 'DELETE',
    icon: <Trash2 />,
    isDanger: true,
    shortcut: 'Delete',
    disabled: isDeleting,
    onSelect: () => actions.remove(ray, file),
  };
  switch (ray.subfolder) {
    case 'imported': {
      const isConverting = actions.isConverting(ray, file);
      const convert: RowAction = {
        label: isConverting ? 'CONVERTING...' : 'CONVERT',
        icon: <FolderInput />,
        title: 'Makes a project of it, to go on with on the canvas',
        disabled: isConverting,
        onSelect: () => actions.convert(ray, file),
      };
      // Imported files offer no deletion here, since removing goes by way of a project.
      return [view, convert];
    }
    case 'transcripts':
      return [view, remove];
    case 'mobile':
      return [view];
    default:
      // Notes, conversations and the like have neither a canvas nor a project.
      if (file.type !== 'graph') return [view];
      // The promise can be dropped because openGraphFile reports its failures itself.
      return [{ label: 'OPEN', icon: <Waypoints />, onSelect: () => void openGraphFile(file) }, remove];
  }
}
