import type { LeftOut } from './left-out.js';

/** What the import of a folder of Markdown files tells while it runs, in this order. */
export type MarkdownImportEvent =
  | { type: 'discovery-start' }
  | { type: 'discovery-done'; total: number }
  | MarkdownImportWarning
  | {
      type: 'progress';
      /** Pages created so far. */
      completed: number;
      skipped: number;
      errors: number;
      suspect: number;
      total: number;
    }
  | MarkdownImportSummary;

/** A file that has text, of which its page shows nothing. */
type MarkdownImportWarning = {
  type: 'warning';
  file: string;
  encoding: string;
  markdownChars: number;
  htmlChars: number;
  message: string;
};

export type MarkdownImportSummary = {
  type: 'done';
  /** Set when the folder could not be read at all. */
  error?: string;
  count: number;
  /** Files whose pages are there already. */
  skipped?: number;
  /** The first ones; `errorCount` counts them all. */
  errors: MarkdownImportError[];
  errorCount?: number;
  suspect?: number;
  total: number;
  aborted?: boolean;
  encodings?: Record<string, number>;
  leftOut?: LeftOut;
};

export type MarkdownImportError = { file: string; error: string };
