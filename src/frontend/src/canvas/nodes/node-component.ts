import type { ComponentType } from 'react';
import type { NodeData } from '#shared/graph/graph-records.js';

/** What every node component gets. It is drawn again only when one of these changes, not while the node is dragged. */
export type CanvasNodeProps<Data = NodeData> = { id: string; type: string; data: Data; selected: boolean };

/** The components of related nodes by node type. */
// biome-ignore lint/suspicious/noExplicitAny: each component names the data that its own nodes hold
export type NodeFamily = Record<string, ComponentType<CanvasNodeProps<any>>>;
