import { CHAT_NODES } from './chat/index.js';
import { frameNodes } from './node-frame.js';
import { ROUNDTABLE_NODES } from './roundtable/index.js';
import { TOOL_NODES } from './tools/index.js';

/** Which component draws a node. Each family of nodes adds its table; all other nodes are drawn by `PlainNode`. */
export const NODE_TYPES = frameNodes({ ...CHAT_NODES, ...TOOL_NODES, ...ROUNDTABLE_NODES });
