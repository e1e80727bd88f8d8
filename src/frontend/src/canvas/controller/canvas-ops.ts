import type { CustomNodeDefinition } from '#shared/graph/custom-nodes.js';
import type {
  CanvasEdge,
  CanvasNode,
  GraphViewport,
  NodeData,
  NodeSize,
} from '#shared/graph/graph-records.js';

/**
 * How submitters, arrivals and chrome change a graph. It works for as long as a turn runs, also when the user has left
 * the canvas; what needs the screen then does nothing.
 */
export type CanvasOps = {
  readonly graphId: string;
  readonly projectId: string;

  getNodes(): CanvasNode[];
  getEdges(): CanvasEdge[];
  getNode(nodeId: string): CanvasNode | undefined;
  /** Changes apply at once: the next read sees them. Lists and nodes are replaced, never written to. */
  setNodes(change: (nodes: CanvasNode[]) => CanvasNode[]): void;
  setEdges(change: (edges: CanvasEdge[]) => CanvasEdge[]): void;
  /** Merges fields into one node's data, also of one that the user has deleted and may want back; else no node, no change. */
  updateNodeData(nodeId: string, fields: Partial<NodeData>): void;
  /** Removes nodes together with all edges that touch them. What the user may want back goes by `user-changes.ts`. */
  removeNodes(nodeIds: Iterable<string>): void;

  /** For nodes that the user deletes and may want back: what is still written to them is not lost. */
  keepDeleted(nodes: CanvasNode[]): void;
  /** As `getNode`, also for a node that was deleted so, with all that was written to it since. */
  getEvenDeleted(nodeId: string): CanvasNode | undefined;

  /** Calls `act` when the node is deleted, here or in another window. What it returns ends the watch. */
  onDeletion(nodeId: string, act: () => void): () => void;

  /** The size at which a node is shown; nothing before it has been on the screen. */
  measure(nodeId: string): NodeSize | undefined;
  /** Has a node measured again whose size changed by other means than its content. */
  remeasure(nodeId: string): void;
  /** Waits until nodes that were just added have been measured. */
  settle(): Promise<void>;
  /** The first y from `preferredY` downwards at which a box of this size covers no node. */
  findFreeY(x: number, preferredY: number, width: number, height: number, gap: number): number;

  /**
   * Centres the view on a node in follow mode. Else it only brings the node into sight, unless the user looks elsewhere. The
   * reason is for the log.
   */
  followNode(nodeId: string, reason: string): void;
  /**
   * Brings a node into sight from wherever there was room for it: one that the user has just asked for, or that has come from
   * elsewhere, such as from an agent. Who is writing or reading on the canvas is only told of the latter.
   */
  showNode(nodeId: string, options?: { isAsked: boolean }): void;
  isFollowing(): boolean;
  /** Moves the view so that it holds the whole graph. */
  showAll(): void;
  /** Lets the user write on in an input node: where they have just asked for it, or unless the keyboard is in use elsewhere. */
  focusInput(nodeId: string, options?: { isAsked: boolean }): void;
  /** The middle of what the user sees, in canvas coordinates. */
  getViewCenter(): Point;
  /** From a point of the window, as pointer events tell it, to canvas coordinates. */
  toCanvasPosition(point: Point): Point;
  /** Where the view is, or where it is on its way to: whatever moves it next goes on from there. */
  getViewport(): GraphViewport;

  /**
   * Runs one submission. The graph stays in memory until its turns have ended and are saved, so everything that writes
   * to it after a wait belongs inside.
   */
  runTurn(turn: () => Promise<void>): Promise<void>;
  isProcessing(): boolean;
  /** Covers the canvas while a local model loads; null uncovers it. */
  setLoadingModel(modelName: string | null): void;
  getCustomNodes(): CustomNodeDefinition[];
  /** Saves now rather than a moment after the last change. The canvas itself tells the user when that fails. */
  saveNow(): Promise<void>;
};

export type Point = { x: number; y: number };
