/*
 * Describes an entry of the tree that has yet to be named, with the wording and icon for each
 * kind.
 */
import { FileText, Folder, FolderOpen } from 'lucide-react';
import type { FolderNames } from '../locations.js';
import type { TreeFolder } from './tree-answers.js';

/** What the user is about to name. */
export type NewNode = { id: string; kind: keyof typeof NEW_NODES; within: FolderNames; folder?: TreeFolder };

/**
 * The keys are the kinds that `NewNode` allows: with another one here, `create` in the tree needs
 * a branch for it.
 */
export const NEW_NODES = {
  folder: {
    label: 'Name of the folder',
    placeholder: 'Folder name…',
    commitLabel: 'Create folder',
    icon: <Folder />,
  },
  subfolder: {
    label: 'Name of the subfolder',
    placeholder: 'Subfolder name…',
    commitLabel: 'Create',
    icon: <FolderOpen />,
  },
  page: { label: 'Title of the page', placeholder: 'Page title…', commitLabel: 'Create', icon: <FileText /> },
};
