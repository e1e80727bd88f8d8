/** An editor that shows what a tool of the assistant has changed reads it anew. */
export type DocumentUpdate =
  | {
      type: 'piece-updated';
      pieceId: string;
      summary: string;
      previousDraftLength: number;
      newDraftLength: number;
      tool: string;
    }
  | { type: 'page-updated'; pageId: string; summary: string; newContentLength: number; tool: string }
  | {
      type: 'bio-updated';
      bioId: string;
      summary: string;
      previousDraftLength: number;
      newDraftLength: number;
      tool: string;
    };

/** What the assistant has the open canvas do. A null coordinate leaves the place to the canvas. */
export type CanvasChange =
  | {
      type: 'orchestrator-input-added';
      nodeId: string;
      content: string;
      providers: string[];
      label?: string;
      source: string;
      tool: string;
    }
  | {
      type: 'lumora-canvas-add-note';
      nodeId: string;
      content: string;
      x: number | null;
      y: number | null;
      source: string;
    }
  | { type: 'lumora-canvas-connect'; sourceId: string; targetId: string }
  | { type: 'lumora-canvas-move'; nodeId: string; x: number; y: number }
  | { type: 'lumora-canvas-remove'; nodeId: string }
  | {
      type: 'lumora-canvas-spawn-roundtable';
      nodeId: string;
      content: string;
      providers: string[];
      synthesisDepth: 'basic' | 'detailed';
    }
  | { type: 'lumora-canvas-fire-roundtable'; nodeId: string }
  | {
      type: 'lumora-canvas-create-decision-point';
      nodeId: string;
      question: string;
      options: string[];
      x: number | null;
      y: number | null;
      createdBy: string;
    }
  | { type: 'lumora-canvas-auto-layout'; direction: 'LR' | 'TB' }
  | { type: 'lumora-canvas-clear' };

/**
 * A change as it reaches the window, which says at `POST /api/lumora-global/canvas-changes/<changeId>` what came of
 * it: the canvas may be closed, or show another graph.
 */
export type CanvasChangeEvent = CanvasChange & {
  changeId: string;
  /** The graph that was open when the user sent the message. */
  graphId?: string;
};

export type CanvasChangeOutcome = {
  applied: boolean;
  /** Why the change was not made, for the model to read. */
  reason?: string;
};
