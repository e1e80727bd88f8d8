/*
 * Imports a Claude export from a form with a conversations file and, if sent, a projects file,
 * each as JSON or ZIP. The names are checked first, then both paths and the two options go to the
 * import runner, which reports over the progress channel opened by the GET route. The same counts
 * end up in the job's summary and in the reply.
 */
import { Router } from 'express';
import type { ClaudeImport } from '#shared/imports/chat-imports.js';
import type { ClaudeImportSummary } from '../../../src/backend/server/utils/importers/claude/import-claude-files.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { createProgressChannel } from './progress-channel.js';
import { type ChatImportContext, createChatImportRunner } from './run-chat-import.js';
import { createExportUpload, deleteUploads, formatSize } from './uploads.js';

type Uploads = Partial<Record<'conversationsFile' | 'projectsFile', Express.Multer.File[]>>;

/**
 * Has no g flag, so test keeps no position between calls and the pattern can be shared by
 * requests.
 */
const EXPORT_NAME = /\.(json|zip)$/i;

/** The data export of a Claude account. */
export function createClaudeImportRoutes(context: ChatImportContext) {
  const { debugLog, resolvedPaths } = context;
  const runChatImport = createChatImportRunner(context);
  const upload = createExportUpload(resolvedPaths);
  const channel = createProgressChannel();
  const router = Router();

  router.get('/import-claude-files-progress', channel.open);

  router.post(
    '/import-claude-files',
    onFailure({ withTrace: true }),
    upload.fields([
      { name: 'conversationsFile', maxCount: 1 },
      { name: 'projectsFile', maxCount: 1 },
    ]),
    deleteUploads(async ({ files, body }, res) => {
      // A field that was not sent has no list, and the defaults turn this into undefined instead
      // of a failing destructuring. The same holds if there are no files at all.
      const { conversationsFile: [conversations] = [], projectsFile: [projects] = [] } = (files ??
        {}) as Uploads;
      if (!conversations) {
        throw new Refusal(400, 'No conversations file uploaded. Please select a conversations.json file.');
      }
      if (!EXPORT_NAME.test(conversations.originalname)) {
        throw new Refusal(400, 'Please upload a JSON file (conversations.json from Claude export).');
      }
      if (projects && !EXPORT_NAME.test(projects.originalname)) {
        throw new Refusal(400, 'Projects file must be a JSON file (projects.json from Claude export).');
      }
      debugLog(`[API] Starting Claude import (${formatSize(conversations)})`);
      const summary = await runChatImport({
        importer: 'importClaudeFiles',
        input: {
          conversationsPath: conversations.path,
          projectsPath: projects?.path,
          includeProjectContext: isOn(body.includeProjectContext),
          importProjectDocs: isOn(body.importProjectDocs),
        },
        channel,
        job: {
          type: 'import-claude',
          options: {
            conversationsFile: conversations.originalname,
            projectsFile: projects?.originalname ?? null,
          },
          // The job keeps the number of errors, while the reply below carries the messages
          // themselves.
          summarize: (summary) => ({ ...pickCounts(summary), errors: summary.errors.length }),
        },
      });
      res.json({
        success: true,
        ...pickCounts(summary),
        errors: summary.errors,
        leftOut: summary.leftOut,
      } satisfies ClaudeImport);
    }),
  );

  return router;
}

function pickCounts({
  imported,
  skippedDuplicates,
  conversations,
  projects,
  documents,
}: ClaudeImportSummary) {
  return { imported, skippedDuplicates, conversations, projects, documents };
}

/** Both options are on unless the form says otherwise. */
function isOn(value: unknown = 'true'): boolean {
  // The default covers a field that is missing. Whatever else is sent must be exactly 'true':
  // 'on', 'True' or an empty text turn the option off.
  return value === 'true';
}
