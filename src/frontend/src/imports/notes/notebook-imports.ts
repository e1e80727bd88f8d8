import { getJson } from '#lib/server/api.js';
import { countOf } from '#lib/words/count-of.js';
import { createWorkList, type WorkState } from '#lib/work/work-list.js';
import type { OneNoteZipImport } from '#shared/imports/onenote-import.js';
import { announceOutcome } from '../chosen-tab.js';
import { describeNothing, type Outcome } from '../outcome.js';

export const notebookImports = createWorkList<OneNoteZipImport>('notebooks');

export async function importNotebooks(files: File[]): Promise<void> {
  const work = await notebookImports.start(
    files.map((file) => ({
      name: file.name,
      run: () => {
        const body = new FormData();
        body.append('zip', file);
        return getJson<OneNoteZipImport>('/api/import-onenote-zip', { method: 'POST', body });
      },
    })),
  );
  if (work) announceOutcome('notes', 'Notebooks', describeNotebooks(work));
}

export function describeNotebooks(work: WorkState<OneNoteZipImport>): Outcome {
  const { results, failures, isStopping } = work;
  const problems = failures.map(({ name, reason }) => `${name}: ${reason}`);
  if (results.length === 0) return describeNothing(problems, isStopping);
  return {
    headline: `${countOf(results.length, 'notebook')} kept`,
    details: results.map(
      ({ notebook, indexed, extractedPath, markdownPath }) =>
        `${notebook}: ${countOf(indexed, 'page and picture', 'pages and pictures')} listed.${
          markdownPath ? ` Its text is in ${markdownPath}: import that folder above.` : ''
        }${extractedPath ? '' : ' It could not be unpacked to its end.'}`,
    ),
    problems,
    hasFailed: false,
  };
}
