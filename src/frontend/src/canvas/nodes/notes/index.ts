import type { NodeFamily } from '../node-component.js';
import { DisplayNode } from './display/display-node.js';
import { ScriptNode } from './display/script-node.js';
import { MemoNode } from './memo/memo-node.js';

/** What is kept of a conversation or a flow, to read and to pass on. */
export const NOTE_NODES: NodeFamily = { memo: MemoNode, textOutput: DisplayNode, codeNode: ScriptNode };
