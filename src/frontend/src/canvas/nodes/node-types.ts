import { CHART_NODES } from './chart/index.js';
import { CHAT_NODES } from './chat/index.js';
import { CODE_NODES } from './code/index.js';
import { CONTEXT_NODES } from './context/index.js';
import { CUSTOM_NODES } from './custom/index.js';
import { FILE_NODES } from './files/index.js';
import { GLIMMERWORK_NODES } from './glimmerwork/index.js';
import { IMAGE_NODES } from './images/index.js';
import { LEGACY_NODES } from './legacy-node.js';
import { frameNodes } from './node-frame.js';
import { NOTE_NODES } from './notes/index.js';
import { ROUNDTABLE_NODES } from './roundtable/index.js';
import { TOOL_NODES } from './tools/index.js';
import { WORK_NODES } from './work/index.js';

/** Which component draws a node. Each family of nodes adds its table; all other nodes are drawn by `PlainNode`. */
export const NODE_TYPES = frameNodes({
  ...CHAT_NODES,
  ...TOOL_NODES,
  ...ROUNDTABLE_NODES,
  ...CONTEXT_NODES,
  ...NOTE_NODES,
  ...WORK_NODES,
  ...FILE_NODES,
  ...IMAGE_NODES,
  ...CODE_NODES,
  ...CHART_NODES,
  ...GLIMMERWORK_NODES,
  ...CUSTOM_NODES,
  ...LEGACY_NODES,
});
