/*
 * Express routes that import ChatGPT conversations, either from one uploaded file or from a path
 * on the machine the server runs on. An upload is checked by its name and handed to the import
 * runner by its path on disk. A typed path is read from the body, expanded and looked up before it
 * is analysed or imported. The import of a typed path reports over a progress channel that is made
 * once per router, and clients listen to it through the GET route.
 */
import { stat } from 'node:fs/promises';
import { Router } from 'express';
import { isMissing } from '#base/files/json-file.js';
import { expandTilde } from '#base/paths/short-path.js';
import type { ChatGptImport, OpenAiExportAnalysis, OpenAiImport } from '#shared/imports/chat-imports.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { runImporter } from '../../../src/backend/server/utils/importers/run-importer.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { createProgressChannel } from './progress-channel.js';
import { type ChatImportContext, countResults, createChatImportRunner } from './run-chat-import.js';
import { createExportUpload, deleteUploads, formatSize } from './uploads.js';

/** ChatGPT's data exports, as a typed path or as an upload. */
export function createChatGptImportRoutes(context: ChatImportContext) {
  const { debugLog, resolvedPaths } = context;
  const runChatImport = createChatImportRunner(context);
  const upload = createExportUpload(resolvedPaths);
  const channel = createProgressChannel();
  const router = Router();

  router.post(
    '/import-chatgpt-file',
    onFailure({ withTrace: true }),
    upload.single('chatgptFile'),
    deleteUploads(async ({ file }, res) => {
      if (!file) throw new Refusal(400, 'No file uploaded. Please select a conversations.json file.');
      if (!/\.(json|zip)$/i.test(file.originalname)) {
        throw new Refusal(400, 'Please upload a JSON file (conversations.json from ChatGPT export).');
      }
      debugLog(`[API] Starting ChatGPT import (${formatSize(file)})`);
      const summary = await runChatImport({
        importer: 'importChatGptFile',
        input: file.path,
        job: { type: 'import-chatgpt', options: { file: file.originalname }, summarize: countResults },
      });
      const { imported, skippedDuplicates, conversations, errors, leftOut } = summary;
      res.json({
        success: true,
        imported,
        skippedDuplicates,
        conversations,
        errors,
        leftOut,
      } satisfies ChatGptImport);
    }),
  );

  router.get('/import-openai-progress', channel.open);

  router.post('/analyze-openai-export', async (req, res) => {
    const path = readPath(req.body);
    const stats = await findPath(path, `Directory not found: ${path}`);
    // A folder passes under whatever name, a file just with the ending .zip in either case:
    // /tmp/export.ZIP goes on, /tmp/export.json is answered with 400.
    if (!stats.isDirectory() && !/\.zip$/i.test(path)) {
      throw new Refusal(400, 'The specified path is not a directory');
    }
    const analysis = await runImporter('analyzeOpenAiExport', path, {
      baseMemoryPath: resolvedPaths.memoryPath,
    });
    res.json({ success: true, ...analysis } satisfies OpenAiExportAnalysis);
  });

  router.post('/import-openai-export', async (req, res) => {
    const path = readPath(req.body);
    await findPath(path, `Path not found: ${path}`);
    const summary = await runChatImport({
      importer: 'importOpenAiExport',
      input: path,
      channel,
      job: {
        type: 'import-openai',
        options: { directoryPath: path },
        summarize: countResults,
      },
    });
    // Reached once the import has resolved; if it throws, neither this closing message nor the
    // reply below is sent.
    channel.send({ complete: true, ...summary });
    res.json({ success: true, ...summary } satisfies OpenAiImport);
  });

  return router;
}

function readPath(body: unknown): string {
  // Trimmed before the check, so a path of mere spaces counts as missing, and a leading space does
  // not hide the tilde from the expansion.
  const path = textOf(recordOf(body).directoryPath).trim();
  if (!path) throw new Refusal(400, 'directoryPath is required');
  return expandTilde(path);
}

async function findPath(path: string, missing: string) {
  try {
    // The await keeps a rejected stat inside this try; returned bare, the promise would fail in
    // the caller, and a missing path would not become a 400.
    return await stat(path);
  } catch (error) {
    if (isMissing(error)) throw new Refusal(400, missing);
    throw error;
  }
}
