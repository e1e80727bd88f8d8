import { extractTitleFromDraft } from '#shared/writing/draft-title.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { stripAtomicBlockLabels } from '#shared/writing/writing-labels.js';
import { makePieceId } from '#shared/writing/writing-piece.js';
import type { DraftAnswer } from '#shared/writing/writing-requests.js';
import type { ErrandRun } from '../../../utils/jobs/errands/errands.js';
import type { TellWords } from '../../../utils/models/model-policy/write-text.js';
import {
  addHistoryEntry,
  createCheckpoint,
  replaceDraft,
  withTitleSince,
} from '../../../utils/writing/pieces/draft-history.js';
import type { WritingFiles } from '../../../utils/writing/pieces/writing-files.js';
import { changePiece, findPiece, openWriting, type WritingContext } from '../writing-context.js';

/** Where a draft belongs that a model writes. */
type DraftPlace = {
  id: string;
  /** What the piece was called when the model began. */
  titleThen: string;
  /** The piece as it was made for this draft alone. */
  newPiece?: WritingPiece;
};

export type KeepDraft = ReturnType<typeof createDraftKeeper>;

/** Has a draft written and stores it, or as much as has come of it. */
export function createDraftKeeper(context: WritingContext) {
  const write = context.errands.keepHalves('draft', {
    async store(place: DraftPlace, draft) {
      const files = openWriting(context);
      const freePlace = await findFreePlace(files, place);
      await storeHalfDraft(files, freePlace, draft);
      return freePlace;
    },
    async answer({ id }, _draft, problem): Promise<DraftAnswer> {
      const files = openWriting(context);
      return { success: true, piece: await files.withHistory(await findPiece(files, id)), problem };
    },
    // Whoever opens the piece is told there, also of a composition.
    nameErrand: ({ id }) => `content/draft/${id}`,
  });

  return (
    place: DraftPlace,
    run: ErrandRun,
    writeDraft: (onText: TellWords | undefined) => Promise<string>,
  ): Promise<DraftAnswer> =>
    write(place, run, async (onText): Promise<DraftAnswer> => {
      const draft = await writeDraft(onText);
      const files = openWriting(context);
      const piece = await storeWholeDraft(files, await findFreePlace(files, place), draft);
      return { success: true, piece };
    });
}

/** Somebody may have begun to write in the new piece meanwhile, and that is their text. */
async function findFreePlace(
  files: WritingFiles,
  { id, titleThen, newPiece }: DraftPlace,
): Promise<DraftPlace> {
  if (!newPiece || !(await isTakenOver(files, newPiece))) return { id, titleThen };
  const copy = await files.writePiece({ ...newPiece, id: makePieceId() });
  return { id: copy.id, titleThen };
}

/** Whether the user works on a piece that was made for a draft. */
export async function isTakenOver(files: WritingFiles, { id, updatedAt }: WritingPiece): Promise<boolean> {
  const stored = await files.readPiece(id);
  return stored !== null && stored.updatedAt !== updatedAt;
}

/** The piece takes its title from the text. What finalising has made belongs to the old one. */
function storeWholeDraft(
  files: WritingFiles,
  { id, titleThen }: DraftPlace,
  written: string,
): Promise<WritingPiece> {
  return changePiece(files, id, (piece) => {
    const draft = withTitleSince(written, piece, titleThen);
    replaceDraft(piece, draft);
    piece.title = extractTitleFromDraft(draft, piece.writingType) ?? piece.title;
    piece.finalizeOutput = null;
  });
}

/** What came of a draft that did not come to its end. It takes no other's place, and stands in the history then. */
function storeHalfDraft(
  files: WritingFiles,
  { id, titleThen }: DraftPlace,
  written: string,
): Promise<WritingPiece> {
  const draft = stripAtomicBlockLabels(written);
  return changePiece(files, id, (piece) => {
    if (!piece.draft.trim()) replaceDraft(piece, withTitleSince(draft, piece, titleThen));
    else addHistoryEntry(piece, createCheckpoint(draft, { label: 'A draft without its end' }));
  });
}
