/*
 * Adds a checkpoint of a piece's draft to its history and answers with the changed piece and the
 * new entry. All of the work happens inside the `changePiece` callback, in a fixed order: take
 * over the draft sent along, make sure there is one, then record it.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CheckpointAnswer } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import {
  addHistoryEntry,
  createCheckpoint,
  replaceDraft,
} from '../../../utils/writing/pieces/draft-history.js';
import {
  answerPiece,
  changePiece,
  openWriting,
  readPathId,
  type WritingContext,
} from '../writing-context.js';

const MAX_LABEL_LENGTH = 200;

/** Keeps a state of the draft to which the user can go back. */
export function createCheckpointRoutes(context: WritingContext) {
  return Router().post(
    '/content/pieces/:id/checkpoint',
    onFailure({ error: 'Failed to create checkpoint' }),
    async (req, res) => {
      const files = openWriting(context);
      const id = readPathId(req);
      const { label, draft, draftBase } = recordOf(req.body);
      let checkpoint: RefinerHistoryEntry | undefined;
      const piece = await changePiece(files, id, (current) => {
        // The editor may be ahead of its last save.
        if (textOf(draft)) {
          // A draft without text is ignored, so it cannot erase the stored one. `draftBase` is
          // passed on only if it is a string.
          replaceDraft(current, textOf(draft), typeof draftBase === 'string' ? draftBase : undefined);
        }
        // Checked after the replacement, so a piece with no stored draft can still be checkpointed
        // with the one just sent.
        if (!current.draft?.trim()) {
          throw new Refusal(400, 'Piece has no draft to checkpoint — generate or type one first.');
        }
        checkpoint = createCheckpoint(current.draft, {
          label: cutText(textOf(label), MAX_LABEL_LENGTH).trim(),
          isSaved: true,
        });
        addHistoryEntry(current, checkpoint);
      });
      // The assertion holds because the callback assigns `checkpoint` before it ends, and a
      // refusal thrown in it is meant to keep this line from being reached.
      const answer: CheckpointAnswer = { success: true, piece, checkpoint: checkpoint! };
      res.json(await answerPiece(files, req, answer));
    },
  );
}
