import type { NodeData } from '../../../../../shared/graph/graph-records.js';

/** The structure of a canvas without the conversations that ran on it. */
export type CanvasTemplate = {
  templateId: string;
  name: string;
  nodeTemplates: {
    tempId: string;
    type: string;
    /** From the upper left corner of the whole template. */
    relativePosition: { x: number; y: number };
    data: NodeData;
  }[];
  edgeTemplates: { sourceTempId: string; targetTempId: string; autoForward?: true }[];
};

export type TemplateEntry = {
  templateId: string;
  name: string;
  description?: string;
  nodeCount: number;
  edgeCount: number;
};
