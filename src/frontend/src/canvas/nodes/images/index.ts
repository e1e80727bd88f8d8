import type { NodeFamily } from '../node-component.js';
import { ImageGenNode } from './generation/image-gen-node.js';
import { ImageContextNode } from './image-context-node.js';
import { SvgDisplayNode } from './svg-display-node.js';

/** Images of the workspace, and those that models make. */
export const IMAGE_NODES: NodeFamily = {
  imageContext: ImageContextNode,
  imageGen: ImageGenNode,
  svgDisplay: SvgDisplayNode,
};
