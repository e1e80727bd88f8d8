/*
 * Holds what the studio's routes share: the context and services they are given, and the steps
 * that most often begin a request. A route opens the files of the active profile, checks the piece
 * id and then finds or changes the piece. Each step either gives back something usable or throws a
 * Refusal with its status, so routes need no checks of their own in between.
 */
import type { Request } from 'express';
import { recordOf } from '../../../src/shared/records.js';
import type { WritingPiece } from '../../../src/shared/writing.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/http/refusal.js';
import { createSafeFetch, type SafeFetch } from '../../utils/http/safe-fetch.js';
import { searchWeb } from '../../utils/web-search/web-search.js';
import { isSafePieceId, openStudioFiles, type StudioFiles } from '../../utils/writing-studio/studio-files.js';
import { createKeywordService, type KeywordService } from './keywords/keyword-service.js';

export type StudioContext = Pick<
  RouteContext,
  | 'getProfileDir'
  | 'debugLog'
  | 'clock'
  | 'keystoneIndexUtils'
  | 'getKeystoneBaseDir'
  | 'settingsManager'
  | 'usageLog'
  | 'resolvedPaths'
  | 'notebookManager'
  | 'activeProfileId'
  | 'resolveInternalImage'
  | 'printToPdf'
>;

/** What tests put something else in the place of. */
export type StudioServices = {
  searchWeb: typeof searchWeb;
  safeFetch: SafeFetch;
  keywordService: KeywordService;
};

/**
 * Each call makes a new safeFetch and keyword service, so routes that should share them must be
 * given the same result.
 */
export function createStudioServices(): StudioServices {
  return { searchWeb, safeFetch: createSafeFetch(), keywordService: createKeywordService() };
}

/** The studio's files in the folder of the profile that is active now. */
export function openStudio({ getProfileDir, debugLog, clock }: StudioContext): StudioFiles {
  // Stays empty if getProfileDir throws, so a failure and an empty folder name both end in the 503
  // below. The cause goes only to the debug log.
  let profileDir = '';
  try {
    profileDir = getProfileDir();
  } catch (error) {
    debugLog('[writing studio] no profile folder', error);
  }
  if (!profileDir) throw new Refusal(503, 'No active profile');
  return openStudioFiles(profileDir, clock);
}

/** For routes that name the piece in their path. */
export function readPathId({ params }: Request<{ id: string }>): string {
  // Checked before the id reaches the studio files. A malformed id is a 400, an unknown one a 404
  // from findPiece or changePiece.
  if (!isSafePieceId(params.id)) throw new Refusal(400, 'Invalid piece id');
  return params.id;
}

/** For routes that name the piece in their body. */
export function readBodyId({ body }: Request): string {
  // The body may hold anything, so pieceId is unknown until the check has narrowed it to a string.
  const { pieceId } = recordOf(body);
  if (!isSafePieceId(pieceId)) throw new Refusal(400, 'Valid pieceId required');
  return pieceId;
}

export async function findPiece(files: StudioFiles, id: string): Promise<WritingPiece> {
  return (await files.readPiece(id)) ?? refuseMissing();
}

/**
 * `change` edits the piece it is given in place, and whatever it returns is ignored.
 */
export async function changePiece(
  files: StudioFiles,
  id: string,
  change: (piece: WritingPiece) => void,
): Promise<WritingPiece> {
  return (await files.updatePiece(id, change)) ?? refuseMissing();
}

/**
 * Returns never, so that it can stand behind `??` and leave the type a plain WritingPiece.
 */
function refuseMissing(): never {
  throw new Refusal(404, 'Piece not found');
}
