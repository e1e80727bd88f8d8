import type { NodeData } from '#shared/graph/graph-records.js';

export const MEMO_STYLES = ['brief', 'standard', 'detailed'] as const;
export const MEMO_LAYOUTS = ['bullets', 'outline'] as const;

export type MemoStyle = (typeof MEMO_STYLES)[number];
export type MemoLayout = (typeof MEMO_LAYOUTS)[number];

export type MemoData = NodeData & {
  content?: string;
  /** How the stored memo was asked for. */
  stylePreset?: MemoStyle;
  layoutMode?: MemoLayout;
  model?: string;
  provider?: string;
  notice?: string;
  graphId?: string;
};
