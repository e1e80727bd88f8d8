/*
 * Imports the activity record of Gemini through two POST routes, one for a folder on the disk and
 * one for an uploaded file. Both give a path to the same importer by way of runChatImport and
 * share one progress channel, which the GET route opens. The folder route looks for an activity
 * page before it starts the import, while the upload route checks only the ending of the file
 * name.
 */
import { Router } from 'express';
import { openFileSource } from '#base/archives/file-source.js';
import { isMissing } from '#base/files/json-file.js';
import { expandTilde } from '#base/paths/short-path.js';
import type { GeminiFolderImport, GeminiImport } from '#shared/imports/chat-imports.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { findActivityPage } from '../../../src/backend/server/utils/importers/gemini/find-activity-page.js';
import type { GeminiImportSummary } from '../../../src/backend/server/utils/importers/gemini/import-gemini-html.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { createProgressChannel } from './progress-channel.js';
import { type ChatImportContext, createChatImportRunner } from './run-chat-import.js';
import { createExportUpload, deleteUploads, formatSize } from './uploads.js';

/** The record of activities in Gemini that Google exports, from a folder or as an upload. */
export function createGeminiImportRoutes(context: ChatImportContext) {
  const { debugLog, resolvedPaths } = context;
  const runChatImport = createChatImportRunner(context);
  const upload = createExportUpload(resolvedPaths);
  const channel = createProgressChannel();
  const router = Router();

  router.get('/import-gemini-files-progress', channel.open);

  router.post('/import-gemini-directory', async (req, res) => {
    const directoryPath = textOf(recordOf(req.body).directoryPath).trim();
    if (!directoryPath) throw new Refusal(400, 'directoryPath is required');
    // Only the lookup and the importer get the expanded path; the job keeps it as the user typed
    // it.
    const path = expandTilde(directoryPath);
    if (!(await holdsActivity(path))) {
      throw new Refusal(
        400,
        'MyActivity.html not found. Point to the Gemini Apps folder, or a parent folder containing it.',
      );
    }
    const summary = await runChatImport({
      importer: 'importGeminiHtml',
      input: { path },
      channel,
      job: describeJob(directoryPath),
    });
    // The whole summary is sent here, including the number of copied pictures.
    res.json({ success: true, ...summary } satisfies GeminiFolderImport);
  });

  router.post(
    '/import-gemini-files',
    onFailure({ withTrace: true }),
    upload.single('activityFile'),
    deleteUploads(async ({ file, body }, res) => {
      if (!file) {
        throw new Refusal(
          400,
          'No file uploaded. Please select MyActivity.html or MyActivity.json from Google Takeout.',
        );
      }
      // Its name depends on the language of the account.
      if (!/\.(html?|json|zip)$/i.test(file.originalname)) {
        throw new Refusal(
          400,
          'Please upload MyActivity.html from Google Takeout (under "My Activity" → "Gemini Apps").',
        );
      }
      debugLog(`[API] Starting Gemini import (${formatSize(file)})`);
      // The importer reads the stored upload at file.path, while the job is named after the file
      // as the user knows it.
      const summary = await runChatImport({
        importer: 'importGeminiHtml',
        input: { path: file.path, sourceDirectory: textOf(body.sourceDirectory) },
        channel,
        job: describeJob(file.originalname),
      });
      // The fields are picked by name, so imagesCopied stays out of this answer and a new field of
      // the summary has to be added here to be sent.
      const { imported, skippedDuplicates, activities, conversations, errors, leftOut } = summary;
      res.json({
        success: true,
        imported,
        skippedDuplicates,
        activities,
        conversations,
        errors,
        leftOut,
      } satisfies GeminiImport);
    }),
  );

  return router;
}

/**
 * Gives both routes the same type of job, so that folders and uploads differ only in the name
 * recorded as activityFile.
 */
function describeJob(activityFile: string) {
  return {
    type: 'import-gemini' as const,
    options: { activityFile },
    summarize: ({ imported, skippedDuplicates, imagesCopied }: GeminiImportSummary) => ({
      imported,
      skippedDuplicates,
      imagesCopied,
    }),
  };
}

async function holdsActivity(path: string): Promise<boolean> {
  try {
    const source = await openFileSource(path);
    // The source is closed whether the search finds a page, finds none or fails, and before the
    // importer opens the same path again.
    return (await findActivityPage(source).finally(source.close)) !== undefined;
  } catch (error) {
    // A path that does not exist counts as holding no activity, which the route answers with 400.
    // Other errors, such as a lack of permission, are passed on so that they don't pass for a
    // wrong folder.
    if (isMissing(error)) return false;
    throw error;
  }
}
