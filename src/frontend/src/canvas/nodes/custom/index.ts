import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import type { NodeFamily } from '../node-component.js';
import { CustomNode } from './custom-node.js';

/** Nodes of the user's own making: this draws all types that begin so. */
export const CUSTOM_NODES: NodeFamily = { [CUSTOM_NODE_PREFIX]: CustomNode };
