import type { NodeFamily } from '../node-component.js';
import { GlimmerworkPieceNode } from './glimmerwork-piece-node.js';

/** Art that models make as pages of their own. */
export const GLIMMERWORK_NODES: NodeFamily = { glimmerworkPiece: GlimmerworkPieceNode };
