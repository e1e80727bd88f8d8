/*
 * Offers two routes over the same kind of upload: one lists the conversations in a memory file,
 * the other turns the chosen ones into projects. Nothing is kept between the two requests, so the
 * client sends the file again along with the ids it has chosen. Both read the file from memory,
 * and the work itself is done by the two helpers from the context.
 */
import { Router } from 'express';
import type { ConversationAnalyses, ConvertedConversations } from '#shared/imports/memory-lines.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { ImportRoutesContext } from './import-routes-context.js';
import { documentUpload } from './uploads.js';

type MemoryLineRoutesContext = Pick<
  ImportRoutesContext,
  'analyzeConversations' | 'convertConversationsToProjects'
>;

const NO_FILE = 'No file uploaded. Please select a JSONL file.';

/** Finds the conversations in an uploaded memory file, and makes projects of those that the user chooses. */
export function createMemoryLineRoutes({
  analyzeConversations,
  convertConversationsToProjects,
}: MemoryLineRoutesContext) {
  const upload = documentUpload.single('jsonlFile');
  const router = Router();

  router.post('/analyze-conversations', onFailure({ withTrace: true }), upload, async ({ file }, res) => {
    if (!file) throw new Refusal(400, NO_FILE);
    if (!/\.jsonl$/i.test(file.originalname)) {
      throw new Refusal(400, 'Please upload a JSONL file from your kestrelbAY memories folder.');
    }
    const conversations = await analyzeConversations(file.buffer);
    res.json({ success: true, conversations } satisfies ConversationAnalyses);
  });

  router.post('/convert-to-projects', onFailure({ withTrace: true }), upload, async ({ file, body }, res) => {
    if (!file) throw new Refusal(400, NO_FILE);
    // The upload middleware must have run by now, since it is what fills body from the text fields
    // of the form.
    const { selectedConversations } = recordOf(body);
    if (!selectedConversations) throw new Refusal(400, 'No conversations selected for conversion.');
    const selectedIds = parseSelection(textOf(selectedConversations));
    const createdProjects = await convertConversationsToProjects(file.buffer, selectedIds);
    res.json({ success: true, createdProjects } satisfies ConvertedConversations);
  });

  return router;
}

/**
 * The ids arrive as JSON text in a form field. '["a", 7]' gives ["a", "7"], while "[]" and "{}"
 * are refused with 400. Text that is no JSON throws a SyntaxError instead of a Refusal.
 */
function parseSelection(text: string): string[] {
  const ids: unknown = JSON.parse(text);
  if (!Array.isArray(ids) || ids.length === 0) throw new Refusal(400, 'Invalid conversation selection.');
  return ids.map(String);
}
