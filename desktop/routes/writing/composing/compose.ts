/*
 * Serves the request that merges two to four drafts into one. The donors come either from stored
 * pieces, which are merged into a new piece, or from the request body, for a piece that already
 * exists. Both ways yield the same Composition, from which the prompt is built, the model asked
 * and the reply cleaned, while keepDraft runs the work for that piece. A new piece is written to
 * disk before the model starts, so the route must also remove it again if the user stops the run.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isWritingType, type WritingPiece } from '#shared/writing/writing.js';
import { stripAtomicBlockLabels } from '#shared/writing/writing-labels.js';
import type { DonorDraft } from '#shared/writing/writing-requests.js';
import type { TellWords } from '../../../utils/models/model-policy/write-text.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { isSafePieceId, type WritingFiles } from '../../../utils/writing/pieces/writing-files.js';
import { askForText } from '../ask-model.js';
import { stripFinalizeArtifacts } from '../draft-text/finalize-artifacts.js';
import { isTakenOver, type KeepDraft } from '../drafting/draft-keeper.js';
import { cleanWrittenDraft, findProfiles, withIdentity } from '../drafting/written-draft.js';
import {
  createStep,
  findPiece,
  openWriting,
  piecesInMaking,
  readBodyId,
  type WritingContext,
} from '../writing-context.js';
import { assembleComposePrompt, composeDraftSystemPrompt, letterOf } from './compose-prompt.js';
import { mergePieces } from './merge-pieces.js';

/**
 * baseIdx is a position in donorDrafts as it stands here, after drafts that are too short have
 * been left out.
 */
type Composition = { piece: WritingPiece; donorDrafts: DonorDraft[]; baseIdx: number };

const MAX_GUIDANCE_LENGTH = 4000;
const MAX_TITLE_LENGTH = 200;
const SHORTEST_DRAFT = 100;
const MAX_DONORS = 4;
const EMPTY = 'Model returned an empty composed draft';

/** Makes one draft of several. */
export function createComposeRoutes(context: WritingContext, keepDraft: KeepDraft) {
  return Router().post(
    '/content/compose',
    createStep(
      context,
      async (req, context, run) => {
        const files = openWriting(context);
        const body = recordOf(req.body);
        const guidance = cutText(textOf(body.guidance).trim(), MAX_GUIDANCE_LENGTH);
        // A non-empty list of piece ids decides the way, and drafts in the same body are then
        // ignored.
        const isOfPieces = listOf(body.donorPieceIds).length > 0;
        const { piece, donorDrafts, baseIdx } = isOfPieces
          ? await composeFromPieces(files, body, guidance)
          : collectDonorDrafts(await findPiece(files, readBodyId(req)), body);
        const isNewPiece = isOfPieces || body.isNewPiece === true;
        // Marks the piece while its text is still being made. Nothing that can wait stands between
        // this and the try block, whose finally removes the mark on success, failure and abort
        // alike.
        if (isNewPiece) piecesInMaking.add(piece.id);

        const place = { id: piece.id, titleThen: piece.title, ...(isNewPiece && { newPiece: piece }) };
        try {
          // The await is needed: returning the bare promise would run the finally block at once
          // and let a rejection pass by the catch.
          return await keepDraft(place, run, (onText) =>
            composeDraft(context, files, { piece, donorDrafts, baseIdx, guidance, onText }),
          );
        } catch (error) {
          // Whoever stops it has no use for the empty piece.
          if (run.signal.aborted && isNewPiece && !(await isTakenOver(files, piece)))
            await files.deletePiece(piece.id);
          // The error goes on to the caller in any case. After a failure that was no abort, the
          // new piece stays stored.
          throw error;
        } finally {
          piecesInMaking.delete(piece.id);
        }
      },
      { isAlone: true, endsWithPart: true },
    ),
  );
}

/**
 * Asks the model once and cleans its reply in a fixed order: block labels, then what finalising
 * adds, then the general cleaning with the donors' text at hand. onText is handed on to the model
 * call, so what it reports comes before this cleaning.
 */
async function composeDraft(
  context: WritingContext,
  files: WritingFiles,
  { piece, donorDrafts, baseIdx, guidance, onText }: Composition & { guidance: string; onText?: TellWords },
): Promise<string> {
  const { toneProfile, pressProfile } = await findProfiles(files, piece);
  const reply = await askForText(
    context,
    {
      system: await withIdentity(context, piece, composeDraftSystemPrompt(piece.writingType)),
      user: assembleComposePrompt(piece, toneProfile, donorDrafts, guidance, baseIdx, pressProfile),
      feature: 'content-writing-compose',
      asLumora: true,
      onText,
    },
    EMPTY,
  );
  // Donors that were finalised bring a summary and questions along, which finalising would add once more.
  const text = stripFinalizeArtifacts(stripAtomicBlockLabels(reply));
  const ownText = donorDrafts.map(({ content }) => content).join('\n\n');
  const draft = cleanWrittenDraft(text, piece, pressProfile, context.debugLog, ownText);
  // Tested again after the cleaning, which can leave nothing of a reply that did have text.
  if (!draft.trim()) throw new Error(EMPTY);
  return draft;
}

/** The new piece is stored at once: should the model fail, the user goes on from there. */
async function composeFromPieces(
  files: WritingFiles,
  { donorPieceIds, writingType, baseDraftIndex }: JsonRecord,
  guidance: string,
): Promise<Composition> {
  const ids = listOf(donorPieceIds);
  if (ids.length < 2) throw new Refusal(400, 'Compose requires at least 2 donor pieces');
  if (ids.length > MAX_DONORS) throw new Refusal(400, 'Compose accepts at most 4 donor pieces (v1 cap)');
  // Ids that fail the check never reach the file system. readPiece is passed without its object,
  // so it must work without "this".
  const pieces = await Promise.all(ids.filter(isSafePieceId).map(files.readPiece));
  const donors = pieces.filter((piece) => piece !== null).filter(({ draft }) => isSubstantive(draft));
  // Counted again because pieces may be missing or too short: of 3 ids, one unknown and one with
  // 40 characters leave 1 donor, and the request is refused before anything is written.
  if (donors.length < 2) {
    throw new Refusal(400, 'At least 2 donor pieces must exist and have substantive drafts (100+ chars)');
  }
  const baseIdx = readBaseIndex(baseDraftIndex, donors.length);
  // The writing type from the request is used only if it is a known one; otherwise the base donor
  // gives it.
  const piece = mergePieces(donors, baseIdx, {
    writingType: isWritingType(writingType) ? writingType : donors[baseIdx]!.writingType,
    guidance,
  });
  // An untitled donor is named by its position, which gives the same letter as its heading in the
  // prompt.
  const donorDrafts = donors.map(({ title, draft }, index) => ({
    title: title || `Draft ${letterOf(index)}`,
    content: draft.trim(),
  }));
  return { piece: await files.writePiece(piece), donorDrafts, baseIdx };
}

function collectDonorDrafts(
  piece: WritingPiece,
  { donorDrafts: given, baseDraftIndex }: JsonRecord,
): Composition {
  const drafts = listOf(given);
  if (drafts.length < 2) throw new Refusal(400, 'Compose requires at least 2 donor drafts');
  if (drafts.length > MAX_DONORS) throw new Refusal(400, 'Compose accepts at most 4 donor drafts (v1 cap)');
  // The body is untrusted JSON, so each entry is first turned into a record and its fields into
  // text. An entry of the wrong shape ends up with too little content and drops out in the last
  // filter.
  const donorDrafts = drafts
    .map(recordOf)
    .map(({ title, content }, index) => ({
      title: cutText((textOf(title) || `Draft ${letterOf(index)}`).trim(), MAX_TITLE_LENGTH),
      content: textOf(content).trim(),
    }))
    .filter(({ content }) => isSubstantive(content));
  if (donorDrafts.length < 2) {
    throw new Refusal(400, 'At least 2 donor drafts must have substantive content (100+ chars each)');
  }
  return { piece, donorDrafts, baseIdx: readBaseIndex(baseDraftIndex, donorDrafts.length) };
}

/**
 * Spaces at both ends do not count, and null counts as empty: 99 characters are too few, 100 are
 * enough.
 */
function isSubstantive(draft: string | null): boolean {
  return (draft ?? '').trim().length >= SHORTEST_DRAFT;
}

/**
 * Falls back to the first draft instead of refusing. With 3 drafts, 2 stays 2, while 3, -1 and the
 * string "1" all become 0, so the result can index the list as long as that is not empty.
 */
function readBaseIndex(value: unknown, count: number): number {
  const index = Number.isInteger(value) ? Number(value) : 0;
  return index >= 0 && index < count ? index : 0;
}
