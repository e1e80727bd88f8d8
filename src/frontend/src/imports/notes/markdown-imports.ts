/*
 * Runs the import of a Markdown folder as an errand and turns what it reports into a percentage, a
 * line of detail and a final outcome. Progress is counted while the errand runs; its summary or
 * its failure is worded when it ends, and announced under the notes tab as well. The failure is
 * kept in state of its own, beside the errand's result.
 */
import { useState } from 'react';
import { countOf } from '#lib/words/count-of.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { MarkdownImportSummary } from '#shared/imports/markdown-import.js';
import { announceOutcome } from '../chosen-tab.js';
import { describeLeftOut, describeNothing, type Outcome } from '../outcome.js';

/** What the steps of an import have told so far. */
type Progress = { completed?: number; skipped?: number; errors?: number; total?: number };

export type MarkdownImport = ReturnType<typeof useMarkdownImport>;

/** Makes pages of the Markdown files in a folder. */
export function useMarkdownImport() {
  const [failure, setFailure] = useState<string | null>(null);
  const announce = (summary: MarkdownImportSummary) =>
    announceOutcome('notes', 'Notes', describePages(summary));
  const { result, progress, start, ...errand } = useErrand<MarkdownImportSummary, Progress>(
    'markdown-import',
    {
      path: '/api/onenote/index-markdown-folder',
      failure: { otherwise: 'The folder was not read ({status})' },
      // An empty reason clears the failure kept from an earlier run, without an announcement.
      tell(reason) {
        setFailure(reason);
        if (reason) announceOutcome('notes', 'Notes', describeNothing([reason], false));
      },
      onDone: announce,
      announce,
      changes: ['/api/notebook'],
    },
  );
  // A failure goes before a result, which may still be there from an earlier run.
  const outcome = failure ? describeNothing([failure], false) : result && describePages(result);
  return {
    ...errand,
    ...describeProgress(progress),
    outcome: errand.isRunning ? null : outcome,
    // The promise is dropped here; the outcome reaches the caller through the hook's state.
    start: (root: string) => void start({ root }),
  };
}

function describeProgress(progress: Progress | null): { percent?: number; detail: string } {
  const { completed, skipped = 0, errors = 0, total = 0 } = progress ?? {};
  // No count of completed pages means that the search for files still goes on, so there is no
  // percentage yet.
  if (completed === undefined) return { detail: 'Looking for Markdown files…' };
  // Skipped and faulty files are dealt with as well, so they move the bar: 30 completed, 8 skipped
  // and 2 errors of 160 make 40, or 25 percent.
  const read = completed + skipped + errors;
  return {
    percent: Math.round((read / total) * 100),
    detail: `${read.toLocaleString()} of ${countOf(total, 'page')}`,
  };
}

function describePages(summary: MarkdownImportSummary): Outcome {
  const { count: pages, total, skipped = 0, suspect = 0, errors, errorCount = errors.length } = summary;
  // The summary may list fewer errors than it counts: 12 counted and 5 listed end in "and 7 more
  // files". Without a count of its own the list's length is used, and nothing is added.
  const untold = errorCount - errors.length;
  // Conditions that do not hold leave false or undefined among the details, and the filter on
  // strings drops both.
  return {
    headline: pages === 0 ? 'No new pages' : `${countOf(pages, 'new page')} in your notebook`,
    details: [
      summary.aborted && 'Stopped. These pages stay; the same folder goes on from there.',
      total === 0 && !summary.aborted && 'There are no Markdown files in this folder.',
      skipped > 0 && `${countOf(skipped, 'page')} ${skipped === 1 ? 'was' : 'were'} there already.`,
      suspect > 0 && `${countOf(suspect, 'page')} may lack text: compare with the original.`,
      ...describeLeftOut(summary.leftOut),
    ].filter((line) => typeof line === 'string'),
    problems: [
      ...errors.map(({ file, error }) => `${file}: ${error}`),
      ...(untold > 0 ? [`and ${countOf(untold, 'more file')}`] : []),
    ],
    hasFailed: false,
  };
}
