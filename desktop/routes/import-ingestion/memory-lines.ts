import { Router } from 'express';
import type { ConversationAnalyses, ConvertedConversations } from '../../../src/shared/memory-lines.js';
import { recordOf, textOf } from '../../../src/shared/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { answerImportFailure } from './import-failure.js';
import type { ImportRoutesContext } from './import-routes-context.js';
import { documentUpload } from './uploads.js';

type MemoryLineRoutesContext = Pick<
  ImportRoutesContext,
  'analyzeConversations' | 'convertConversationsToProjects' | 'debugLog'
>;

const NO_FILE = 'No file uploaded. Please select a JSONL file.';

/** Finds the conversations in an uploaded memory file, and makes projects of those that the user chooses. */
export function createMemoryLineRoutes({
  analyzeConversations,
  convertConversationsToProjects,
  debugLog,
}: MemoryLineRoutesContext) {
  const upload = documentUpload.single('jsonlFile');
  const router = Router();

  router.post('/analyze-conversations', upload, async ({ file }, res) => {
    if (!file) throw new Refusal(400, NO_FILE);
    if (!/\.jsonl$/i.test(file.originalname)) {
      throw new Refusal(400, 'Please upload a JSONL file from your kestrelbAY memories folder.');
    }
    try {
      const conversations = await analyzeConversations(file.buffer);
      res.json({ success: true, conversations } satisfies ConversationAnalyses);
    } catch (error) {
      debugLog('❌ POST /api/analyze-conversations failed');
      answerImportFailure(res, error, 'Failed to analyze conversations');
    }
  });

  router.post('/convert-to-projects', upload, async ({ file, body }, res) => {
    if (!file) throw new Refusal(400, NO_FILE);
    const { selectedConversations } = recordOf(body);
    if (!selectedConversations) throw new Refusal(400, 'No conversations selected for conversion.');
    try {
      const selectedIds = parseSelection(textOf(selectedConversations));
      const createdProjects = await convertConversationsToProjects(file.buffer, selectedIds);
      res.json({ success: true, createdProjects } satisfies ConvertedConversations);
    } catch (error) {
      if (error instanceof Refusal) throw error;
      debugLog('❌ POST /api/convert-to-projects failed');
      answerImportFailure(res, error, 'Failed to convert conversations to projects');
    }
  });

  return router;
}

function parseSelection(text: string): string[] {
  const ids: unknown = JSON.parse(text);
  if (!Array.isArray(ids) || ids.length === 0) throw new Refusal(400, 'Invalid conversation selection.');
  return ids.map(String);
}
