/*
 * Builds the router for the upload of one Grok export. The upload middleware runs first and puts
 * the file on disk, the handler then checks that a file came and what it is called, and the runner
 * gets its path instead of its contents. The import is awaited inside the deleteUploads wrapper,
 * so the answer goes out only after it has ended.
 */
import { Router } from 'express';
import type { GrokImport } from '#shared/imports/chat-imports.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { type ChatImportContext, countResults, createChatImportRunner } from './run-chat-import.js';
import { createExportUpload, deleteUploads, formatSize } from './uploads.js';

/** Conversations with Grok, from the export of its account or from the archive of an X account. */
export function createGrokImportRoutes(context: ChatImportContext) {
  const { debugLog, resolvedPaths } = context;
  const runChatImport = createChatImportRunner(context);
  const upload = createExportUpload(resolvedPaths);
  const router = Router();

  router.post(
    '/import-grok-file',
    onFailure({ withTrace: true }),
    upload.single('grokFile'),
    deleteUploads(async ({ file }, res) => {
      if (!file) {
        throw new Refusal(400, 'No file uploaded. Please select a Grok export file (.json or .js).');
      }
      // Looks only at the end of the name the client sent, in any case: "chats.JSON" passes,
      // "chats.json.txt" does not.
      if (!/\.(json|js|zip)$/i.test(file.originalname)) {
        throw new Refusal(400, 'Please upload a .json or .js file from your X archive (Grok conversations).');
      }
      debugLog(`[API] Starting Grok import (${formatSize(file)})`);
      const summary = await runChatImport({
        importer: 'importGrokFile',
        input: file.path,
        job: { type: 'import-grok', options: { file: file.originalname }, summarize: countResults },
      });
      // Picked out by name, so that anything else in the summary stays out of the answer.
      const { imported, skippedDuplicates, conversations, detectedFormat, errors, leftOut } = summary;
      res.json({
        success: true,
        imported,
        skippedDuplicates,
        conversations,
        detectedFormat,
        errors,
        leftOut,
      } satisfies GrokImport);
    }),
  );

  return router;
}
