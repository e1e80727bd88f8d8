import { Router } from 'express';
import type { PieceAnswer } from '#shared/writing/writing-requests.js';
import { askForText } from '../ask-model.js';
import { createStep, findPiece, openWriting, readBodyId, type WritingContext } from '../writing-context.js';
import { assembleDraftPrompt } from './draft-prompt.js';
import { systemPromptForWritingType } from './system-prompts.js';
import { cleanWrittenDraft, findProfiles, storeWrittenDraft, withIdentity } from './written-draft.js';

const EMPTY = 'Model returned an empty draft';

/** Writes the first draft of a piece, or another one in its place. */
export function createDraftRoutes(context: WritingContext) {
  return Router().post(
    '/content/draft',
    createStep(context, async (req, context, _signal, onText) => {
      const files = openWriting(context);
      const id = readBodyId(req);
      const piece = await findPiece(files, id);
      const { toneProfile, pressProfile } = await findProfiles(files, piece);
      const reply = await askForText(
        context,
        {
          system: await withIdentity(context, piece, systemPromptForWritingType(piece.writingType)),
          user: assembleDraftPrompt(piece, toneProfile, pressProfile),
          feature: 'content-writing-draft',
          asLumora: true,
          onText,
        },
        EMPTY,
      );
      const draft = cleanWrittenDraft(reply, piece, pressProfile, context.debugLog);
      if (!draft.trim()) throw new Error(EMPTY);
      return {
        success: true,
        piece: await storeWrittenDraft(files, id, draft),
      } satisfies PieceAnswer & { success: true };
    }),
  );
}
