/** One flow of the canvas, as it is saved, cached, exported and sent to the server. */
export type SavedGraph = {
  nodes: CanvasNode[];
  edges: CanvasEdge[];
  viewport?: GraphViewport;
  /** How many saves of each window this state knows of. */
  saves?: Record<string, number>;
};

export type GraphViewport = { x: number; y: number; zoom: number };

export type NodeSize = { width: number; height: number };

/** A node in the form in which the canvas widget keeps it. */
export type CanvasNode<Data extends Record<string, unknown> = NodeData> = {
  id: string;
  /** A key of the node registry, or "customNode-" and the id of a definition of the user's own. */
  type?: string;
  /** The top left corner. */
  position: { x: number; y: number };
  data: Data;
  /** Set where the creator fixed a size. */
  style?: { width?: number; height?: number; minHeight?: number };
  width?: number;
  height?: number;
  /** As last shown on a screen. */
  measured?: { width?: number; height?: number };
  selected?: boolean;
};

/** What the data of every node may hold; each family of nodes adds its own fields. */
export type CommonNodeData = {
  label?: string;
  /** Left out of flow runs and histories. */
  bypassed?: boolean;
  isLocked?: boolean;
  /** The project whose workspace holds the node's files. */
  projectId?: string;
  /** The state of a flow run or a tool call. */
  status?: string;
  /** When the message of a chat node was written; ISO 8601, as all times here. */
  timestamp?: string;
  createdAt?: string;
  streamStatus?: StreamStatus;
  /** What the last flow run made of this node. */
  runnerOutput?: string;
  createdBy?: string;
};

export type NodeData = CommonNodeData & Record<string, unknown>;

export type StreamStatus = 'pending' | 'streaming' | 'complete' | 'error' | 'canceled';

export type CanvasEdge = {
  id: string;
  source: string;
  target: string;
  sourceHandle?: string | null;
  targetHandle?: string | null;
  type?: string;
  data?: EdgeData;
  style?: EdgeStyle;
  markerEnd?: string | { type: 'arrow' | 'arrowclosed'; color?: string; width?: number; height?: number };
  selected?: boolean;
  /** The user has decided which parts of the context may pass along this edge. */
  isBranch?: boolean;
  branchConfig?: BranchConfig;
  branchGroup?: string;
};

export type EdgeData = {
  /** Answers travel on along this edge by themselves. */
  autoForward?: boolean;
  /** An edge with either of these two marks is there at once; all others are drawn in step by step. */
  noAnimate?: boolean;
  contextAware?: boolean;
  /** Where it leaves a roundtable: the place of the answer from which the user goes on. */
  answerIndex?: number;
};

export type EdgeStyle = {
  stroke?: string;
  strokeWidth?: number;
  opacity?: number;
  strokeDasharray?: string;
  visibility?: 'visible' | 'hidden';
};

export type BranchConfig = { enabled: boolean; label: string; tracks: ContextTracks };

export type ContextTracks = {
  identity: boolean;
  projects: boolean;
  workingMemory: boolean;
  tools: boolean;
};
