/*
 * Serves three POST routes that each add one document to the library: plain text (sent in the body
 * or as a file), Word and PDF. A route turns its input into text, fills in missing fields,
 * requires a memory path and hands everything to one shared ingest function. Input that cannot be
 * used ends in a Refusal: 400 for missing fields or files, 415 for files that cannot be read, 500
 * for a missing memory path.
 */
import { Router } from 'express';
import {
  type DocumentIngested,
  type DocumentUploaded,
  NO_TEXT_IN_PDF,
} from '#shared/imports/ingested-documents.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { readDocumentText, readRtfText } from '../../utils/imports/documents/document-text.js';
import { extractPdfText } from '../../utils/imports/documents/pdf-text.js';
import { isRtf } from '../../utils/imports/documents/rtf-text.js';
import { splitTags } from '../../utils/knowledge/ingested-documents/analyze-document.js';
import {
  embeddedLayeredDocumentIngestion,
  type NewDocument,
} from '../../utils/knowledge/ingested-documents/ingest-document.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { documentUpload } from './uploads.js';
import { readWordUpload } from './word-upload.js';

/**
 * Matches .xls, .xlsx, .xlsm, .xlsb and .numbers at the end of a name, in upper or lower case. A
 * .csv does not match.
 */
const SPREADSHEET = /\.(?:xls[xmb]?|numbers)$/i;
const SPREADSHEET_REFUSAL =
  'Spreadsheets of this kind cannot be read. Save each sheet as CSV, and add that instead.';

export type DocumentRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'resolvedPaths' | 'providers' | 'writeText'
>;

/** Adds documents to the library of the profile. */
export function createDocumentIngestionRoutes(context: DocumentRoutesContext) {
  const { debugLog, resolvedPaths } = context;
  const ingest = createDocumentIngestion(context);
  const upload = documentUpload.single('file');
  const router = Router();

  router.post(
    '/ingest-document',
    // The interface sends files as they are, since only the server knows all encodings.
    upload,
    async ({ body, file }, res) => {
      const fields = recordOf(body);
      // A file wins over a content field. The file is read before the other fields are checked, so
      // an unreadable one is answered with 415 even when the source name is missing too.
      const content = file ? await readTextUpload(file) : await readSentText(fields.content);
      // An empty source name falls back to the name of the file as a missing one does, hence ||
      // and not ??.
      const sourceName = textOf(fields.sourceName) || (file?.originalname ?? '');
      const contentNature = textOf(fields.contentNature);
      if (!content) throw new Refusal(400, 'Document content (string) is required.');
      if (!sourceName) throw new Refusal(400, 'Source name (string) is required.');
      if (!contentNature) throw new Refusal(400, 'Content nature (string) is required.');
      const memoryPath = requireMemoryPath('Memory path not configured in settings');
      // This only logs. The ingestion goes on, and createDocumentIngestion asks for the key again
      // to decide whether to pass the writer.
      if (!context.providers.hasKey('openai')) {
        debugLog('⚠️ No OpenAI API key available - document ingestion will proceed without AI assistance');
      }
      // Without a file only a list of tags counts, so a single string gives no tags. With a file,
      // readTags also splits a string, since form fields arrive as text.
      const result = await ingest({
        content,
        sourceName,
        contentNature,
        documentType: textOf(fields.documentType) || undefined,
        tags: file ? readTags(fields.tags) : readTagList(fields.tags),
        originalTimestamp: textOf(fields.originalTimestamp),
        projectId: textOf(fields.projectId),
        documentSummary: textOf(fields.documentSummary),
        memoryPath,
      });
      // The last three fields send values of the result a second time under other names;
      // aiTagsGenerated, for one, is also sent as aiTagsApplied.
      res.status(201).json({
        message: `Document '${sourceName}' ingested successfully with layered approach.`,
        ...result,
        entriesCreated: 1,
        documentIngestId: result.documentId,
        aiTagsApplied: result.aiTagsGenerated,
        aiOverallSummaryGenerated: result.aiSummaryGenerated,
      } satisfies DocumentIngested);
    },
  );

  router.post('/ingest-word', upload, async ({ body, file }, res) => {
    if (!file) throw new Refusal(400, 'No file uploaded');
    const content = await readWordUpload(file);
    const memoryPath = requireMemoryPath();
    const fields = readUploadFields(body);
    const sourceName = fields.sourceName || file.originalname;
    // The spread comes first so that the values after it replace the empty strings of
    // readUploadFields. With the spread last, an empty sourceName would win over the name of the
    // file.
    const result = await ingest({
      ...fields,
      content,
      sourceName,
      contentNature: fields.contentNature || 'professional',
      memoryPath,
    });
    const message = `Word document '${sourceName}' ingested successfully`;
    res.status(201).json({ message, ...result } satisfies DocumentUploaded);
  });

  router.post('/ingest-pdf', upload, async ({ body, file }, res) => {
    if (!file) throw new Refusal(400, 'No file uploaded');
    const memoryPath = requireMemoryPath();
    // Only a failure to extract becomes a 415 here; errors of the ingestion further down are
    // passed on as they are.
    const text = await extractPdfText(file.buffer).catch((error: unknown) => {
      throw new Refusal(415, `Failed to extract PDF: ${errorMessage(error)}`);
    });
    // A PDF of scanned pages can be extracted without an error and still give only white space,
    // which counts as no text.
    const content = text.trim();
    if (!content) throw new Refusal(415, NO_TEXT_IN_PDF);
    const fields = readUploadFields(body);
    // The set keeps the order of the tags and drops repeats: "a" and "format:pdf" sent by the user
    // stay two tags, not three. Without a sent time, the document gets the time of the import.
    const result = await ingest({
      ...fields,
      content,
      sourceName: fields.sourceName || file.originalname || 'document.pdf',
      tags: [...new Set([...fields.tags, 'format:pdf'])],
      originalTimestamp: fields.originalTimestamp || new Date().toISOString(),
      documentSummary: fields.documentSummary || 'Imported PDF document',
      contentNature: fields.contentNature || 'reference',
      memoryPath,
    });
    res.json({ ...result, message: 'PDF ingested successfully' } satisfies DocumentUploaded);
  });

  // The path is read at each request, not when the routes are created, so a change to the shared
  // resolvedPaths object takes effect at once.
  function requireMemoryPath(refusal = 'Memory path not configured'): string {
    if (!resolvedPaths.memoryPath) throw new Refusal(500, refusal);
    return resolvedPaths.memoryPath;
  }

  return router;
}

/** Adds one document, with a model's analysis when there is a key for it. */
export function createDocumentIngestion({ debugLog, providers, writeText }: DocumentRoutesContext) {
  // The key is looked up for each document. Without one, spreading false adds nothing, so the
  // options have no writeText property at all.
  return (document: NewDocument) =>
    embeddedLayeredDocumentIngestion(document, {
      debugLog,
      ...(providers.hasKey('openai') && { writeText }),
    });
}

/**
 * The name alone does not refuse a spreadsheet. Reading is tried first, and the advice to save as
 * CSV replaces the general message only when that fails.
 */
async function readTextUpload({ buffer, originalname }: Express.Multer.File): Promise<string> {
  // Some programs give this name to a page or a plain text, which is read.
  const refusal = SPREADSHEET.test(originalname) ? SPREADSHEET_REFUSAL : undefined;
  const text = await readDocumentText(buffer, originalname).catch((error: unknown) => {
    throw new Refusal(415, refusal ?? `Failed to read the file: ${errorMessage(error)}`);
  });
  // Null is refused here with 415, while an empty string passes and is refused by the route with
  // 400 as missing content.
  if (text === null) throw new Refusal(415, refusal ?? 'This file holds no text that can be read');
  // A byte order mark at the start would otherwise become the first character of the stored
  // document.
  return text.replace(/^\uFEFF/, '');
}

/**
 * Text sent in the body may be the source of an RTF file, which is recognised by its bytes and
 * converted. Other text is returned as it was sent, without a detour through the bytes.
 */
async function readSentText(content: unknown): Promise<string> {
  const bytes = Buffer.from(textOf(content));
  return isRtf(bytes) ? readRtfText(bytes) : textOf(content);
}

/** The text fields of a form; those that are missing are empty. */
function readUploadFields(body: unknown) {
  // Only documentType gets its default here. The routes choose the others, as they differ:
  // contentNature becomes "professional" for Word and "reference" for PDF.
  const fields = recordOf(body);
  return {
    sourceName: textOf(fields.sourceName),
    documentType: textOf(fields.documentType) || 'document',
    tags: readTags(fields.tags),
    originalTimestamp: textOf(fields.originalTimestamp),
    projectId: textOf(fields.projectId),
    documentSummary: textOf(fields.documentSummary),
    contentNature: textOf(fields.contentNature),
  };
}

function readTags(value: unknown): string[] {
  return typeof value === 'string' ? splitTags(value) : readTagList(value);
}

/**
 * Entries that are not strings are dropped without an error, so ["a", 1] gives ["a"], and a value
 * that is no list gives an empty one.
 */
function readTagList(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((tag) => typeof tag === 'string') : [];
}
