import { createRequire } from 'node:module';
import { runInWorker } from '#base/processes/run-in-worker.js';
import { listOf } from '#shared/values/unknown-values.js';
import cellsSource from './pdf-cells.cjs?raw';
import formsSource from './pdf-forms.cjs?raw';
import openSource from './pdf-open.cjs?raw';
import unreadableSource from './pdf-unreadable.cjs?raw';
import workerSource from './pdf-worker.cjs?raw';

const MIB = 2 ** 20;

export const MAX_PDF_BYTES = 100 * MIB;
const PARSE_TIMEOUT_MS = 30_000;

const packages = createRequire(import.meta.url);

/**
 * The text of all pages, with an empty line between two. It is empty when the pages are pictures. What it throws is for
 * the user to read.
 */
export async function extractPdfText(bytes: Uint8Array | undefined): Promise<string> {
  return (await extractPdfPages(bytes)).join('\n\n');
}

/** The same, page by page. */
export async function extractPdfPages(bytes: Uint8Array | undefined): Promise<string[]> {
  const script = [openSource, unreadableSource, cellsSource, formsSource, workerSource].join('\n');
  const pages = await runInWorker(script, {
    input: { readerPath: findPdfReader(bytes), bytes },
    timeLimit: { ms: PARSE_TIMEOUT_MS, message: 'PDF parse timed out' },
  });
  return listOf(pages).map(String);
}

export function findPdfReader(bytes: Uint8Array | undefined): string {
  if (!bytes?.length) throw new Error('empty PDF buffer');
  if (bytes.length > MAX_PDF_BYTES) {
    const size = Math.round(bytes.length / MIB);
    throw new Error(`PDF too large to parse (${size} MB exceeds the ${MAX_PDF_BYTES / MIB} MB cap)`);
  }
  return packages.resolve('@embedpdf/pdfium');
}
