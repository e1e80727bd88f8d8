/*
 * Builds the router for three imports that store under the same memory path. PDFs are moved there
 * one by one and entered in the document library; a notebook archive is unpacked and then handed
 * to an exporter that may turn it into Markdown. A folder of Markdown files is read where it lies,
 * with its progress streamed to the client. The exporter and the folder import run as errands,
 * whose signal lets them be stopped midway.
 */
import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { Router } from 'express';
import { flushFile } from '#base/files/json-lines.js';
import { rename } from '#base/files/rename-and-remove.js';
import { expandTilde } from '#base/paths/short-path.js';
import type { MarkdownImportEvent, MarkdownImportSummary } from '#shared/imports/markdown-import.js';
import {
  NOTEBOOK_EXPORTER,
  type OneNotePdfImport,
  type OneNoteZipImport,
} from '#shared/imports/onenote-import.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { importNotebookArchive } from '../../utils/imports/onenote/import-notebook-archive.js';
import { keepUpload } from '../../utils/imports/onenote/onenote-folders.js';
import { runOneNoteExporter } from '../../utils/imports/onenote/run-exporter.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { importMarkdownFolder } from '../../utils/knowledge/notebook/markdown-import/import-markdown-folder.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { createDocumentIngestion, type DocumentRoutesContext } from './documents.js';
import { createExportUpload, deleteUploads, MAX_DOCUMENT_BYTES } from './uploads.js';

type OneNoteRoutesContext = DocumentRoutesContext &
  Pick<RouteContext, 'errands' | 'memoryManager' | 'settingsManager' | 'notebookManager'>;

/**
 * Multer turns down a request with more files than this before the handler runs, so none of them
 * is imported.
 */
const MAX_PDF_COUNT = 50;

/** Brings in what OneNote and its exporters write: PDFs, whole notebooks, and folders of Markdown files. */
export function createOneNoteRoutes(context: OneNoteRoutesContext) {
  const { debugLog, errands, memoryManager, notebookManager, resolvedPaths, settingsManager } = context;
  const { memoryPath } = resolvedPaths;
  const ingest = createDocumentIngestion(context);
  const router = Router();

  router.post(
    '/import-onenote-pdfs',
    createExportUpload(resolvedPaths, MAX_DOCUMENT_BYTES).array('files', MAX_PDF_COUNT),
    deleteUploads(async ({ files }, res) => {
      const pdfs = Array.isArray(files) ? files : [];
      if (pdfs.length === 0) throw new Refusal(400, 'No PDF files uploaded');
      const answer: OneNotePdfImport = { imported: 0, total: pdfs.length, results: [], errors: [] };
      // One after the other, so a PDF finds those before it already in place when names clash. A
      // failure is noted and the loop goes on: if the second of three fails, the answer has
      // imported 2, total 3 and one error, still with status 200.
      for (const pdf of pdfs) {
        const file = pdf.originalname;
        try {
          answer.results.push({ file, ok: true, id: await importPdf(pdf) });
          answer.imported += 1;
        } catch (error) {
          answer.errors.push({ file, error: errorMessage(error) });
        }
      }
      res.json(answer);
    }),
  );

  /** Keeps the file first: without it, its entry in the library would lead to nothing. */
  async function importPdf(pdf: Express.Multer.File): Promise<string> {
    const { originalname, path, size } = pdf;
    // The target is chosen by keepUpload; the callback only fills it. The folder may not exist
    // before the first import. Flushing comes before the rename, so that the final name does not
    // appear for contents that a crash could still lose.
    await keepUpload(memoryPath, pdf, async (target) => {
      await mkdir(dirname(target), { recursive: true });
      await flushFile(path);
      await rename(path, target);
    });
    // The entry holds a sentence about the file, not the text of its pages. If this step throws,
    // the PDF has already been moved and stays.
    const { documentId } = await ingest({
      content: `Imported OneNote PDF: ${originalname}. Base64 size=${size}.`,
      sourceName: originalname,
      documentType: 'onenote_pdf',
      tags: ['source:onenote', 'format:pdf'],
      originalTimestamp: new Date().toISOString(),
      documentSummary: 'OneNote PDF import placeholder. Original file stored alongside memories.',
      contentNature: 'reference',
      memoryPath,
    });
    return documentId;
  }

  router.post(
    '/import-onenote-zip',
    createExportUpload(resolvedPaths).single('zip'),
    deleteUploads(async ({ file }, res) => {
      if (!file) throw new Refusal(400, 'No ZIP uploaded');
      const archive = { archivePath: file.path, archiveName: file.originalname };
      const imported = await importNotebookArchive({ ...archive, memoryPath, memoryManager, debugLog });
      const { notebook, extractedPath } = imported;
      // Read for each upload, so a changed exporter setting applies from the next one on.
      const settings = settingsManager.getSettings();
      const convert = ({ signal }: ErrandRun) =>
        runOneNoteExporter({ settings, notebook, memoryPath, memoryManager, debugLog, signal });
      // Runs only if something was unpacked; otherwise there is nothing to convert and the path is
      // null. The answer waits for the exporter, and the fields of converted win over those of the
      // same name in imported.
      const converted = extractedPath
        ? await errands.run(NOTEBOOK_EXPORTER, convert, { endsWithPart: true, refusesSecond: true })
        : { markdownPath: null };
      res.json({ ...imported, ...converted } satisfies OneNoteZipImport);
    }),
  );

  router.post('/onenote/index-markdown-folder', async (req, res) => {
    // Trimmed before the tilde is expanded, because a tilde stands for the home folder only at the
    // very start of a path.
    const root = expandTilde(textOf(recordOf(req.body).root).trim());
    if (!root) throw new Refusal(400, 'root path required');
    if (!existsSync(root)) throw new Refusal(400, 'path does not exist');
    // The last checks before the stream opens: up to here a problem can still be answered with a
    // status of its own.
    const profileDir = process.env.KESTRELBAY_USER_DATA_DIR;
    if (!profileDir) throw new Refusal(400, 'No active profile found. Please select a profile first.');
    if (!notebookManager?.createPage) throw new Refusal(500, 'Notebook manager not available');

    res.setHeader('Connection', 'keep-alive');
    await errands.stream(req, res, { errand: 'markdown-import', work: bringIn, describeEnd });

    // A function declaration, like describeEnd, so both can be handed to the stream above the
    // place where they are written.
    async function bringIn({ signal, report }: ErrandRun<MarkdownImportEvent>) {
      const summary = await importMarkdownFolder({
        root,
        profileId: basename(profileDir!),
        profileDir,
        notebookManager,
        // Passes on every event but "done", since the end is told by the summary that is returned,
        // or by describeEnd.
        send: (event) => event.type !== 'done' && report(event),
        isAborted: () => signal.aborted,
        debugLog,
      });
      // An import that reports its error in the summary would otherwise count as a success;
      // throwing makes the errand fail.
      if (summary.error) throw new Error(summary.error);
      return summary;
    }

    // Gives a failed run the same shape as a finished one, with zero counts, so the client can
    // read both alike.
    function describeEnd(error: string): MarkdownImportSummary {
      return { type: 'done', error, count: 0, errors: [], total: 0 };
    }
  });

  return router;
}
