/*
 * Answers the request to finalize a piece: it loads the piece, has the text made in the way for
 * press releases or in the way for posts, and stores the result beside the untouched draft. Only
 * the way for posts is given the context, through which a model can be asked. The piece is changed
 * in one step at the end, so a failure before that stores nothing.
 */
import { Router } from 'express';
import type { FinalizeAnswer } from '#shared/writing/writing-requests.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { findPressProfile } from '../drafting/written-draft.js';
import {
  changePiece,
  createStep,
  findPiece,
  openWriting,
  readBodyId,
  type WritingContext,
} from '../writing-context.js';
import { composeBlocks, listWrittenBlocks } from './clean-body.js';
import { finalizePost } from './finalize-post.js';
import { finalizeRelease } from './finalize-release.js';

/** Prepares the text that can be published, beside the draft. */
export function createFinalizeRoutes(context: WritingContext) {
  return Router().post(
    '/content/finalize',
    createStep(context, async (req, context, { signal }) => {
      const files = openWriting(context);
      const id = readBodyId(req);
      const piece = await findPiece(files, id);
      if (!piece.draft?.trim()) {
        throw new Refusal(400, 'Piece has no draft to finalize — generate one first');
      }
      const isRelease = piece.writingType === 'press_release';
      const output = isRelease
        ? finalizeRelease(piece, await findPressProfile(files, piece.pressProfileId))
        : await finalizePost(context, piece);
      // A run that was cancelled while the text was being made must not overwrite the stored
      // result.
      signal.throwIfAborted();
      const { bulletSummary, faqs } = output;
      const stored = await changePiece(files, id, (current) => {
        // By these the next run tells its own work from the author's.
        const blocks = [...listWrittenBlocks(current), ...composeBlocks(bulletSummary, faqs)];
        // The set keeps a repeated run from listing the same block twice.
        current.finalizedBlocks = [...new Set(blocks)];
        current.finalizeOutput = output;
      });
      return {
        success: true,
        piece: stored,
        ...(!isRelease && { finalize: output }),
      } satisfies FinalizeAnswer;
    }),
  );
}
