import type { NodeFamily } from '../node-component.js';
import { ImageContextNode } from './image-context-node.js';
import { SvgDisplayNode } from './svg-display-node.js';

/** Images of the workspace, and drawings of models. */
export const IMAGE_NODES: NodeFamily = { imageContext: ImageContextNode, svgDisplay: SvgDisplayNode };
