import type { NodeData } from '#shared/graph/graph-records.js';

export type SessionSummaryData = NodeData & {
  title?: string;
  summary?: string;
  decisions?: string[];
  filesChanged?: string[];
  openQuestions?: string[];
  nextSteps?: string[];
  generatedAt?: string;
  generatedBy?: string;
};

export const SUMMARY_LISTS = [
  { field: 'decisions', label: 'Decisions' },
  { field: 'filesChanged', label: 'Files Changed' },
  { field: 'openQuestions', label: 'Open Questions' },
  { field: 'nextSteps', label: 'Next Steps' },
] as const;
