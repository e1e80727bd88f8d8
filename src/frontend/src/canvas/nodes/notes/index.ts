import type { NodeFamily } from '../node-component.js';
import { DisplayNode } from './display/display-node.js';
import { ScriptNode } from './display/script-node.js';
import { MemoNode } from './memo/memo-node.js';
import { ReflectionNode } from './reflection/reflection-node.js';

/** What is kept of a conversation or a flow, to read and to pass on. */
export const NOTE_NODES: NodeFamily = {
  memo: MemoNode,
  sideQuest: ReflectionNode,
  textOutput: DisplayNode,
  codeNode: ScriptNode,
};
