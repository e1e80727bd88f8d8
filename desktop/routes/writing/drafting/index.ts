import { type Request, Router } from 'express';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { DraftAnswer } from '#shared/writing/writing-requests.js';
import { NoTextError } from '../../../utils/models/model-policy/no-text-error.js';
import { keepWords, type TellWords } from '../../../utils/models/model-policy/write-text.js';
import { askForText } from '../ask-model.js';
import { createStep, findPiece, openWriting, readBodyId, type WritingContext } from '../writing-context.js';
import { assembleDraftPrompt } from './draft-prompt.js';
import { systemPromptForWritingType } from './system-prompts.js';
import {
  cleanWrittenDraft,
  findProfiles,
  storeHalfDraft,
  storeWrittenDraft,
  withIdentity,
} from './written-draft.js';

const EMPTY = 'Model returned an empty draft';

/** Writes the first draft of a piece, or another one in its place. */
export function createDraftRoutes(context: WritingContext) {
  return Router().post('/content/draft', createStep(context, writeDraft, { endsWithPart: true }));
}

async function writeDraft(
  req: Request,
  context: WritingContext,
  signal: AbortSignal,
  tellWords: TellWords | undefined,
): Promise<DraftAnswer> {
  const files = openWriting(context);
  const id = readBodyId(req);
  const piece = await findPiece(files, id);
  const { toneProfile, pressProfile } = await findProfiles(files, piece);
  const words = keepWords(tellWords);
  try {
    const reply = await askForText(
      context,
      {
        system: await withIdentity(context, piece, systemPromptForWritingType(piece.writingType)),
        user: assembleDraftPrompt(piece, toneProfile, pressProfile),
        feature: 'content-writing-draft',
        asLumora: true,
        onText: words.onText,
      },
      EMPTY,
    );
    const draft = cleanWrittenDraft(reply, piece, pressProfile, context.debugLog);
    if (!draft.trim()) throw new Error(EMPTY);
    return { success: true, piece: await storeWrittenDraft(files, { id, titleThen: piece.title, draft }) };
  } catch (error) {
    // Stopped, or broken off on its way.
    const half = signal.aborted || error instanceof NoTextError ? words.readText() : '';
    if (!half) throw error;
    const problem = signal.aborted ? undefined : errorMessage(error);
    const stored = await storeHalfDraft(files, { id, titleThen: piece.title, draft: half });
    return { success: true, piece: stored, problem };
  }
}
