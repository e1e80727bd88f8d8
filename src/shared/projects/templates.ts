import type { CanvasEdge, CanvasNode, NodeData, NodeSize } from '../graph/graph-records.js';

/** The body of `POST /api/templates/save`. */
export type TemplateSource = {
  name: string;
  description: string;
  projectId: string;
  graphNodes: (Pick<CanvasNode, 'id' | 'type' | 'position' | 'data'> & TemplateSizes)[];
  graphEdges: Pick<CanvasEdge, 'source' | 'target' | 'data'>[];
};

type TemplateSizes = {
  /** At which the node was shown. */
  size?: NodeSize;
  /** The width or height that somebody gave it. */
  style?: Partial<NodeSize>;
};

// The answers of the routes under `/api/templates/`.

export type TemplateList = { success: true; templates: TemplateEntry[] };
export type TemplateAnswer = { success: true; template: CanvasTemplate };
export type TemplateSaved = { success: true; templateId: string; nodeCount: number; edgeCount: number };
export type TemplateDeleted = { success: true };

export type TemplateEntry = {
  templateId: string;
  name: string;
  description: string;
  category?: string;
  createdAt: string;
  /** "built-in" for those that come with the application. */
  createdBy: string;
  nodeCount: number;
  edgeCount: number;
  /** Somebody has looked: it holds nothing of its user's own. */
  isOnlyForm?: true;
};

/** The structure of a canvas without the conversations that ran on it. */
export type CanvasTemplate = Omit<TemplateEntry, 'nodeCount' | 'edgeCount' | 'isOnlyForm'> & {
  nodeTemplates: (TemplateSizes & {
    tempId: string;
    type: string;
    /** From the upper left corner of the whole template. */
    relativePosition: { x: number; y: number };
    data: NodeData;
  })[];
  edgeTemplates: { sourceTempId: string; targetTempId: string; autoForward?: true }[];
};
