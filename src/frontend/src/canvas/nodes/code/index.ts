import type { NodeFamily } from '../node-component.js';
import { CodeFileNode } from './code-file-node.js';
import { ShellOutputNode } from './shell-output-node.js';

/** What models and agents have programmed and run. */
export const CODE_NODES: NodeFamily = { codeFile: CodeFileNode, shellOutput: ShellOutputNode };
