/*
 * Answers a request to refine a piece: it asks the model for a revision, corrects that, and files
 * it in the piece's history without touching the draft. The draft is checked before the model is
 * asked, so an empty one costs no request. `readRefinement` makes the one `result` object that
 * `fixRelease` and `keepQuotes` then change in place, so both must run before it is stored.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RefineAnswer } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { describeUnreadable } from '../../../utils/models/model-output/describe-unreadable.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { addHistoryEntry } from '../../../utils/writing/pieces/draft-history.js';
import { askWritingModel, readJsonObject } from '../ask-model.js';
import { runAutoChecks } from '../checks/auto-checks.js';
import { findProfiles } from '../drafting/written-draft.js';
import {
  changePiece,
  createStep,
  findPiece,
  openWriting,
  readBodyId,
  type WritingContext,
} from '../writing-context.js';
import { fixRelease } from './fix-release.js';
import { keepQuotes } from './keep-quotes.js';
import { readRefinement } from './read-refinement.js';
import { assembleRefinerPrompt, REFINER_SCHEMA, refinerSystemPrompt } from './refiner-prompt.js';

const MAX_NOTES_LENGTH = 5000;

/** Proposes a better draft. The user decides whether it replaces the present one. */
export function createRefineRoutes(context: WritingContext) {
  return Router().post(
    '/content/refine',
    createStep(context, async (req, context) => {
      const files = openWriting(context);
      const id = readBodyId(req);
      const piece = await findPiece(files, id);
      if (!piece.draft?.trim()) throw new Refusal(400, 'Piece has no draft to refine — generate one first');
      const editorNotes = textOf(recordOf(req.body).editorNotes);
      const { toneProfile, pressProfile } = await findProfiles(files, piece);
      const autoChecks = runAutoChecks(piece);
      const { text, model } = await askWritingModel(context, {
        system: refinerSystemPrompt(piece.writingType),
        user: assembleRefinerPrompt(piece, toneProfile, editorNotes, autoChecks),
        feature: 'content-writing-refine',
        json: { schema: REFINER_SCHEMA },
      });
      const answer = readJsonObject(text);
      // Valid JSON that is not an object, such as `["a"]`, ends here too.
      if (!answer) {
        throw new Refusal(502, 'Refiner returned an unparseable response', describeUnreadable(text));
      }
      const result = readRefinement(answer, { draft: piece.draft, sources: piece.sources, model });
      try {
        // The tail goes first, so quotes that stand in it are neither restored nor reported.
        const notes = [
          ...(piece.writingType === 'press_release' ? fixRelease(result, piece, pressProfile) : []),
          ...keepQuotes(result, piece),
        ];
        // What was corrected comes before the model's own words, as in "Tail strip: … — Good.";
        // without notes the assessment stands alone, with no dash.
        result.assessment = [notes.join(' '), result.assessment].filter(Boolean).join(' — ');
      } catch (error) {
        // The revision is worth having as the model wrote it.
        context.debugLog('[writing studio] revision not put right', error);
      }

      // The prompt got the notes in full; only the stored copy is cut. `inputDraft` records which
      // text the revision was made from.
      const refinement: RefinerHistoryEntry = {
        ranAt: new Date().toISOString(),
        editorNotes: cutText(editorNotes, MAX_NOTES_LENGTH),
        inputDraft: piece.draft,
        result,
        autoChecks,
        model,
      };
      // The entry is added to the piece that `changePiece` hands over, not to `piece`, which was
      // read before the wait for the model.
      const stored = await changePiece(files, id, (current) => addHistoryEntry(current, refinement));
      return { success: true, piece: stored, refinement } satisfies RefineAnswer;
    }),
  );
}
