/*
 * Serves the request for a draft: it finds the piece, has the model write, cleans the reply and
 * hands the text to the keeper, which stores it. The piece read at the start serves the prompt and
 * the cleaning only, while storing goes by its id and thus keeps what has changed meanwhile.
 */
import { Router } from 'express';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { TellWords } from '../../../utils/models/model-policy/write-text.js';
import type { WritingFiles } from '../../../utils/writing/pieces/writing-files.js';
import { askForText } from '../ask-model.js';
import { createStep, findPiece, openWriting, readBodyId, type WritingContext } from '../writing-context.js';
import type { KeepDraft } from './draft-keeper.js';
import { assembleDraftPrompt } from './draft-prompt.js';
import { systemPromptForWritingType } from './system-prompts.js';
import { cleanWrittenDraft, findProfiles, withIdentity } from './written-draft.js';

const EMPTY = 'Model returned an empty draft';

/** Writes the first draft of a piece, or another one in its place. */
export function createDraftRoutes(context: WritingContext, keepDraft: KeepDraft) {
  return Router().post(
    '/content/draft',
    createStep(
      context,
      async (req, context, run) => {
        const files = openWriting(context);
        // Comes before any model call, so an unknown piece is refused without one.
        const piece = await findPiece(files, readBodyId(req));
        // The title is noted now, so that the keeper can tell later whether the user has renamed
        // the piece.
        const place = { id: piece.id, titleThen: piece.title };
        return keepDraft(place, run, (onText) => writeDraft(context, files, piece, onText));
      },
      { endsWithPart: true },
    ),
  );
}

async function writeDraft(
  context: WritingContext,
  files: WritingFiles,
  piece: WritingPiece,
  onText: TellWords | undefined,
): Promise<string> {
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
  // Cleaning can leave nothing of a reply that had text. Throwing here keeps an empty draft from
  // replacing the stored one.
  if (!draft.trim()) throw new Error(EMPTY);
  return draft;
}
