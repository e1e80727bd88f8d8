/*
 * Serves the three steps of a fact-check: running it, applying its fixes and taking them back.
 * Each reads the piece's id from the body and stores its result through `changePiece`, whose
 * callback works on the piece as it is at that moment. That matters because the model takes a
 * while and the user may write on meanwhile. Applying needs the findings of a check, and reverting
 * needs the snapshot that applying has left.
 */
import { Router } from 'express';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { collectFixes } from '#shared/writing/fact-check-fixes.js';
import type { ApplyFixesAnswer, FactCheckAnswer, PieceAnswer } from '#shared/writing/writing-requests.js';
import { withStop } from '../../../utils/models/model-policy/with-stop.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import { isBlank } from '../../../utils/system/texts/replace-text.js';
import { replaceDraft, withTitleSince } from '../../../utils/writing/pieces/draft-history.js';
import { askWritingModel } from '../ask-model.js';
import {
  answerPiece,
  changePiece,
  createStep,
  findPiece,
  openWriting,
  readBodyId,
  type WritingContext,
  type WritingServices,
} from '../writing-context.js';
import { readWholeObject } from './claims.js';
import { applyAnswer, assembleFactCheckFixPrompt, FIX_SCHEMA } from './fixes.js';
import { runFactCheck } from './run-fact-check.js';

export function createFactCheckRoutes(context: WritingContext, services: WritingServices) {
  const router = Router();

  router.post(
    '/content/fact-check',
    createStep(context, async (req, context, { signal }) => {
      const files = openWriting(context);
      const id = readBodyId(req);
      const piece = await findPiece(files, id);
      if (!piece.draft?.trim()) {
        throw new Refusal(400, 'Piece has no draft to fact-check — generate one first.');
      }
      const factCheck = await runFactCheck(context, withStop(services, signal), files, piece);
      // A check that was stopped on the way must not replace the stored result.
      signal.throwIfAborted();
      const stored = await changePiece(files, id, (current) => {
        current.factCheckOutput = factCheck;
        // The text that was checked, not `current.draft`, which may have changed while the check
        // ran.
        current.factCheckedDraft = piece.draft;
      });
      return { success: true, piece: stored, factCheck } satisfies FactCheckAnswer;
    }),
  );

  router.post(
    '/content/fact-check/apply-fixes',
    createStep(context, async (req, context) => {
      const files = openWriting(context);
      const id = readBodyId(req);
      const piece = await findPiece(files, id);
      const findings = piece.factCheckOutput?.findings;
      if (!findings) throw new Refusal(400, 'Run fact-check first — no findings available to apply.');
      // Only a real `true` includes soft flags; a text such as "true" does not.
      const fixes = collectFixes(findings, recordOf(req.body).includeSoftFlags === true);
      if (fixes.length === 0) {
        throw new Refusal(
          400,
          'No applicable fixes — fact-check found no contradictions (or soft flags lack suggested rewrites). Nothing to apply.',
        );
      }
      const { text } = await askWritingModel(context, {
        ...assembleFactCheckFixPrompt(piece, fixes),
        feature: 'content-writing-fact-check-fixes',
        json: { schema: FIX_SCHEMA },
      });
      const answer = readWholeObject(text);
      // A plain error, unlike the refusals above: the request was in order, but the model's answer
      // was not.
      if (!answer) throw new Error('Apply-fixes returned malformed JSON');

      // Set inside the callback and read after it for the answer.
      let fixesApplied = 0;
      const stored = await changePiece(files, id, (current) => {
        // The present draft, so that what was written meanwhile stays.
        const withTitle = (draft: string) => withTitleSince(draft, current, piece.title);
        // If the title was changed since `piece` was read, the present draft and a whole draft
        // from the model both get the new one, so a rename during the request is not undone.
        const draft = withTitle(current.draft);
        const revisedDraft = withTitle(textOf(answer.revisedDraft));
        const corrected = applyAnswer({ ...answer, revisedDraft }, draft, fixes);
        fixesApplied = fixes.length - corrected.missedClaims.length;
        // Checked before anything is assigned, so a correction that changes nothing, or would
        // leave a blank draft, does not touch the piece.
        if (fixesApplied === 0 || isBlank(corrected.draft)) {
          throw new Error(describeNothingApplied(answer.replacements));
        }
        // Holds one step only: applying again overwrites it, and a revert then leads back to the
        // text before the latest correction.
        current.factCheckSnapshot = draft;
        replaceDraft(current, corrected.draft);
        // Must come after `replaceDraft`, which can change the title along with the heading.
        // Reverting compares against this title to see whether the user has renamed the piece
        // since.
        current.correctedTitle = current.title;
        if (current.factCheckOutput) {
          current.factCheckOutput.fixesAppliedAt = new Date().toISOString();
          current.factCheckOutput.fixesAppliedCount = fixesApplied;
          current.factCheckOutput.missedClaims = corrected.missedClaims;
        }
      });
      return { success: true, piece: stored, fixesApplied } satisfies ApplyFixesAnswer;
    }),
  );

  router.post('/content/fact-check/revert', onFailure({ error: 'Revert failed' }), async (req, res) => {
    const files = openWriting(context);
    const piece = await changePiece(files, readBodyId(req), (current) => {
      if (!current.factCheckSnapshot?.trim()) {
        throw new Refusal(400, 'No snapshot to revert to — apply-fixes has not been run for this piece.');
      }
      // Needs the snapshot and `correctedTitle`, so both are cleared only afterwards. A title
      // given after the correction is kept in the restored text.
      replaceDraft(current, withTitleSince(current.factCheckSnapshot, current, current.correctedTitle));
      current.factCheckSnapshot = '';
      delete current.correctedTitle;
      // The findings themselves stay, so the fixes can be applied again without a new check.
      delete current.factCheckOutput?.fixesAppliedAt;
      delete current.factCheckOutput?.fixesAppliedCount;
      delete current.factCheckOutput?.missedClaims;
    });
    const answer: PieceAnswer & { success: true } = { success: true, piece };
    res.json(await answerPiece(files, req, answer));
  });

  return router;
}

/**
 * Tells two cases apart: the model named passages but none could be used, or it gave no
 * replacements at all.
 */
function describeNothingApplied(replacements: unknown): string {
  return listOf(replacements).length > 0
    ? 'None of the passages to correct stands in the draft any more. Nothing was changed: run the fact-check again.'
    : 'Apply-fixes returned an empty revised draft';
}
