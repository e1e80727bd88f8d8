/*
 * Gives the icon for the id of a data category, and a package for an id that the map does not
 * know.
 */
import {
  Archive,
  BrainCircuit,
  Folder,
  type LucideIcon,
  NotebookText,
  Package,
  Settings,
  UserRound,
} from 'lucide-react';

const ICONS = new Map<string, LucideIcon>([
  ['projects', Folder],
  ['memories', BrainCircuit],
  ['notebooks', NotebookText],
  ['settings', Settings],
  ['profile', UserRound],
  ['other', Archive],
]);

export function dataCategoryIcon(id: string): LucideIcon {
  return ICONS.get(id) ?? Package;
}
