/*
 * Prepares what a draft is written with and tidies what the model sends back. Before the call, the
 * profiles named by the piece are looked up and the identity text may be put in front of the
 * system prompt. After it, labels are taken out of the reply; a press release also loses its tail,
 * gets the city in its dateline and has its quotes checked, in that order. Blog posts leave after
 * the first step.
 */
import type { DebugLog } from '#base/debug-log.js';
import type { PressProfile, ToneProfile, WritingPiece } from '#shared/writing/writing.js';
import { stripAtomicBlockLabels } from '#shared/writing/writing-labels.js';
import { hydratePressProfile } from '../../../utils/writing/pieces/hydrate-records.js';
import type { WritingFiles } from '../../../utils/writing/pieces/writing-files.js';
import { enforceQuotePreservation } from '../press-release/quote-preservation.js';
import { injectPressDatelineCity, stripPressReleaseTail } from '../press-release/tail.js';
import { buildIdentityPrimer } from '../prompt-blocks/identity-primer.js';
import type { WritingContext } from '../writing-context.js';

/**
 * Counted in characters and used for the log alone: a shorter cut is made too, but without a
 * message.
 */
const SHORTEST_TAIL = 50;

export type PieceProfiles = { toneProfile: ToneProfile | null; pressProfile: PressProfile | null };

/** Those that the piece names. One that was deleted is no error: the text is written without it. */
export async function findProfiles(files: WritingFiles, piece: WritingPiece): Promise<PieceProfiles> {
  const { toneProfileId } = piece;
  // Without an id the file is not read, and the search through the empty list below gives null.
  const toneProfiles = toneProfileId ? await files.toneProfiles.read() : [];
  return {
    toneProfile: toneProfiles.find(({ id }) => id === toneProfileId) ?? null,
    pressProfile:
      piece.writingType === 'press_release' ? await findPressProfile(files, piece.pressProfileId) : null,
  };
}

export async function findPressProfile(
  files: WritingFiles,
  id: string | null | undefined,
): Promise<PressProfile | null> {
  // A missing id, null and an id that matches nothing all end as null; a match is hydrated before
  // it is handed out.
  const stored = id ? (await files.pressProfiles.read()).find((profile) => profile.id === id) : undefined;
  return stored ? hydratePressProfile(stored) : null;
}

/** Puts in front whose text it is, where the user wants models to know. */
export async function withIdentity(
  context: WritingContext,
  { useIdentityPrimer }: WritingPiece,
  systemPrompt: string,
): Promise<string> {
  const { keystoneIndexUtils, getKeystoneBaseDir, debugLog } = context;
  // Where the piece does not want the primer, this is false and nothing is built, so the prompt
  // goes back unchanged.
  const primer =
    useIdentityPrimer && (await buildIdentityPrimer(keystoneIndexUtils, getKeystoneBaseDir, debugLog));
  return primer ? `${primer}\n\n---\n\n${systemPrompt}` : systemPrompt;
}

/** Of a release that was made of others, `ownText` is what their authors wrote. */
export function cleanWrittenDraft(
  reply: string,
  piece: WritingPiece,
  pressProfile: PressProfile | null,
  debugLog: DebugLog,
  ownText = '',
): string {
  const draft = stripAtomicBlockLabels(reply);
  if (piece.writingType !== 'press_release') return draft;
  const body = stripPressReleaseTail(draft, pressProfile, ownText);
  if (draft.length - body.length > SHORTEST_TAIL) debugLog('[writing studio] tail cut from a release');
  const release = injectPressDatelineCity(body, pressProfile);
  if (!protectsQuotes(piece)) return release;
  // Comes last, so that the quotes are compared in the text as it stands after the cut and the
  // dateline.
  const { draft: quoted, changes } = enforceQuotePreservation(
    release,
    piece.quotations ?? '',
    piece.quotationsList,
  );
  if (changes.length > 0) debugLog('[writing studio] quotes checked', changes.length);
  return quoted;
}

export function protectsQuotes({ quotationsList, quotations, quotesProtected }: WritingPiece): boolean {
  // Protection is on unless it was set to false outright; undefined counts as on. It also needs
  // something to protect, from the list or from the free text.
  return quotesProtected !== false && (quotationsList.length > 0 || Boolean(quotations));
}
