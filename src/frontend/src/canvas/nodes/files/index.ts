import type { NodeFamily } from '../node-component.js';
import { FileBrowserNode } from './browser/file-browser-node.js';
import { FileNode } from './file-node.js';

/** Files of the project's workspace, and the way to find them. */
export const FILE_NODES: NodeFamily = { file: FileNode, fileBrowser: FileBrowserNode };
