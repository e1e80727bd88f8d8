/*
 * Uploads notebook archives through a shared work list and words what became of them. Each file is
 * one step of the list with its own request; when the list hands back its state, the result is
 * announced under the notes tab. The same wording serves the view, which reads the state from the
 * list itself.
 */
import { getJson } from '#lib/server/api.js';
import { countOf } from '#lib/words/count-of.js';
import { stopErrand } from '#lib/work/errands.js';
import { createWorkList, type WorkState } from '#lib/work/work-list.js';
import {
  type ConversionProblem,
  NOTEBOOK_EXPORTER,
  type OneNoteZipImport,
} from '#shared/imports/onenote-import.js';
import { announceOutcome } from '../chosen-tab.js';
import { describeNothing, type Outcome } from '../outcome.js';

/**
 * It lives in the module, outside any component, so importer and view share one list.
 */
export const notebookImports = createWorkList<OneNoteZipImport>('notebooks');

export async function importNotebooks(files: File[]): Promise<void> {
  const work = await notebookImports.start(
    files.map((file) => ({
      name: file.name,
      // The signal goes to the conversion program and not to the request. An abort therefore stops
      // the program while the server's answer is still awaited, and what was kept can be reported.
      run: (signal) => {
        // It may wait in a window of its own, or hang.
        signal.addEventListener('abort', () => void stopErrand(NOTEBOOK_EXPORTER).catch(() => {}));
        const body = new FormData();
        body.append('zip', file);
        return getJson<OneNoteZipImport>('/api/import-onenote-zip', { method: 'POST', body });
      },
    })),
  );
  // Without a returned state there is nothing to tell, and no announcement is made.
  if (work) announceOutcome('notes', 'Notebooks', describeNotebooks(work));
}

/**
 * The Record type demands a sentence for each kind of problem, so a new kind fails the type check
 * until it has one.
 */
const CONVERSION_PROBLEMS: Record<ConversionProblem, string> = {
  missing: 'The program that turns notebooks into Markdown is not there any more. Choose it anew below.',
  failed: 'The program that turns notebooks into Markdown has failed. Start it yourself to see why.',
  'no-pages': 'The program that turns notebooks into Markdown has written no pages.',
  stopped: 'You have stopped the program that turns notebooks into Markdown. Some pages may be missing.',
};

export function describeNotebooks(work: WorkState<OneNoteZipImport>): Outcome {
  const { results, failures, isStopping } = work;
  // A file whose upload failed has no result, but a kept notebook can still have a conversion
  // problem. It then appears among the details and here.
  const problems = [
    ...failures.map(({ name, reason }) => `${name}: ${reason}`),
    ...results.flatMap(({ notebook, conversionProblem: problem }) =>
      problem ? `${notebook}: ${CONVERSION_PROBLEMS[problem]}` : [],
    ),
  ];
  // Without a single result the problems make it a failure; with at least one, they are listed
  // beside what was kept.
  if (results.length === 0) return describeNothing(problems, isStopping);
  return {
    headline: `${countOf(results.length, 'notebook')} kept`,
    details: results.map(
      ({ notebook, indexed, extractedPath, markdownPath, conversionProblem }) =>
        `${notebook}: ${countOf(indexed, 'page and picture', 'pages and pictures')} listed.${
          markdownPath && conversionProblem !== 'no-pages'
            ? ` Its text is in ${markdownPath}: import that folder above.`
            : ''
        }${extractedPath ? '' : ' It could not be unpacked to its end.'}`,
    ),
    problems,
    hasFailed: false,
  };
}
