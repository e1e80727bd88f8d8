/*
 * Sends chosen files to the server, each as a piece of work of its own, and puts into words what
 * came of them. A file's facts become form fields, and the ending of its name decides the route. A
 * file that fails is listed as a failure beside the results of the others, and the description
 * draws on both.
 */
import { getJson } from '#lib/server/api.js';
import { countOf } from '#lib/words/count-of.js';
import { createWorkList, type WorkState } from '#lib/work/work-list.js';
import { type DocumentUploaded, NO_TEXT_IN_PDF } from '#shared/imports/ingested-documents.js';
import { announceOutcome } from '../chosen-tab.js';
import { describeNothing, type Outcome } from '../outcome.js';

/** What the user says of a document. All but its nature may be empty. */
export type DocumentFacts = {
  /** The name for the document; empty if it is called like its file. */
  sourceName: string;
  contentNature: string;
  documentType: string;
  tags: string[];
  /**
   * Comes from a date field, so it is a day such as 2026-09-21, or empty.
   */
  originalTimestamp: string;
  projectId: string;
  documentSummary: string;
};

/** What is said of a document until the user says more. */
export const NO_FACTS: DocumentFacts = {
  sourceName: '',
  contentNature: 'reference',
  documentType: '',
  tags: [],
  originalTimestamp: '',
  projectId: '',
  documentSummary: '',
};

export const documentImports = createWorkList<DocumentUploaded>('documents');

/** The same is said of all files, except for a name, which only one can have. Answers whether all are there now. */
export async function importDocuments(files: File[], facts: DocumentFacts): Promise<boolean> {
  const work = await documentImports.start(
    files.map((file) => ({ name: file.name, run: () => send(file, facts) })),
  );
  // No work counts as not done, so the caller keeps what was said of the documents.
  if (!work) return false;
  announceOutcome('documents', 'Documents', describeDocuments(work));
  // A failure or a stop leaves fewer results than files: 4 of 5 answers false. A document that was
  // known already is a result too, and counts as there.
  return work.results.length === files.length;
}

export function describeDocuments({ results, failures, isStopping }: WorkState<DocumentUploaded>): Outcome {
  const problems = failures.map(({ name, reason }) =>
    reason.includes(NO_TEXT_IN_PDF)
      ? `${name} holds no text that can be read. Perhaps it is a scan: then a version with text is needed, or you drop it on a canvas, where models can look at its pages.`
      : `${name}: ${reason}`,
  );
  if (results.length === 0) return describeNothing(problems, isStopping);
  const words = results.reduce((sum, { wordCount }) => sum + wordCount, 0);
  const summaries = results.filter(({ aiSummaryGenerated }) => aiSummaryGenerated).length;
  const known = results.filter(({ isKnown }) => isKnown).length;
  // With 5 results of which 2 were known, the headline says that 3 documents were added, and a
  // detail that 2 were here already.
  const added = results.length - known;
  // Only the first reason is told, so a fault that hit twenty files does not fill the notice
  // twenty times.
  const aiProblem = results.find((result) => result.aiProblem)?.aiProblem;
  return {
    headline: added > 0 ? `${countOf(added, 'document')} added` : 'Nothing new',
    details: [
      ...(known > 0 ? [`${countOf(known, 'document')} ${known === 1 ? 'was' : 'were'} here already.`] : []),
      `${countOf(words, 'word')} that can be searched.`,
      ...(summaries > 0
        ? [`A model has summed up ${summaries === results.length ? 'all' : summaries}.`]
        : []),
      ...(aiProblem ? [`A model was asked for a summary, and gave none: ${aiProblem}`] : []),
      ...(isStopping ? ['Stopped: the other files were left out.'] : []),
    ],
    problems,
    hasFailed: false,
  };
}

/**
 * Tags and name are taken out because they need work before they are sent. What remains must
 * consist of strings, since the loop below appends it as it stands, empty values included.
 */
async function send(file: File, { tags, sourceName, ...facts }: DocumentFacts): Promise<DocumentUploaded> {
  // Thrown before anything is sent. The work list turns it into a failure of this one file, shown
  // as “0.txt: This file is empty”.
  if (file.size === 0) throw new Error('This file is empty');
  const body = new FormData();
  body.append('file', file);
  body.append('sourceName', sourceName || file.name);
  body.append('tags', tags.join(','));
  for (const [field, value] of Object.entries(facts)) body.append(field, value);
  return getJson<DocumentUploaded>(chooseRoute(file.name), { method: 'POST', body });
}

/**
 * Goes by the ending alone, in capitals or not: Letter.DOCX and old.doc take the route for Word,
 * scan.PDF the one for PDF. Everything else, also a name without an ending, takes the general
 * route.
 */
function chooseRoute(name: string): string {
  if (/\.docx?$/i.test(name)) return '/api/ingest-word';
  return /\.pdf$/i.test(name) ? '/api/ingest-pdf' : '/api/ingest-document';
}
