import type { Request } from 'express';
import { recordOf } from '../../../src/shared/unknown-values.js';
import type { WritingPiece } from '../../../src/shared/writing.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { createSafeFetch, type SafeFetch } from '../../utils/system/http/safe-fetch.js';
import { searchWeb } from '../../utils/tools/web-search/web-search.js';
import {
  isSafePieceId,
  openWritingFiles,
  type WritingFiles,
} from '../../utils/writing/pieces/writing-files.js';
import { createKeywordService, type KeywordService } from './keywords/keyword-service.js';

export type WritingContext = Pick<
  RouteContext,
  | 'getProfileDir'
  | 'debugLog'
  | 'clock'
  | 'reloadAnswers'
  | 'keystoneIndexUtils'
  | 'getKeystoneBaseDir'
  | 'settingsManager'
  | 'usageLog'
  | 'writeText'
  | 'resolvedPaths'
  | 'notebookManager'
  | 'activeProfileId'
  | 'resolveInternalImage'
  | 'printToPdf'
>;

/** What tests put something else in the place of. */
export type WritingServices = {
  searchWeb: typeof searchWeb;
  safeFetch: SafeFetch;
  keywordService: KeywordService;
};

export function createWritingServices(): WritingServices {
  return { searchWeb, safeFetch: createSafeFetch(), keywordService: createKeywordService() };
}

/** The studio's files in the folder of the profile that is active now. */
export function openWriting({ getProfileDir, debugLog, clock, reloadAnswers }: WritingContext): WritingFiles {
  let profileDir = '';
  try {
    profileDir = getProfileDir();
  } catch (error) {
    debugLog('[writing studio] no profile folder', error);
  }
  if (!profileDir) throw new Refusal(503, 'No active profile');
  return openWritingFiles(profileDir, { clock, reloadAnswers });
}

/** For routes that name the piece in their path. */
export function readPathId({ params }: Request<{ id: string }>): string {
  if (!isSafePieceId(params.id)) throw new Refusal(400, 'Invalid piece id');
  return params.id;
}

/** For routes that name the piece in their body. */
export function readBodyId({ body }: Request): string {
  const { pieceId } = recordOf(body);
  if (!isSafePieceId(pieceId)) throw new Refusal(400, 'Valid pieceId required');
  return pieceId;
}

export async function findPiece(files: WritingFiles, id: string): Promise<WritingPiece> {
  return (await files.readPiece(id)) ?? refuseMissing();
}

export async function changePiece(
  files: WritingFiles,
  id: string,
  change: (piece: WritingPiece) => void,
): Promise<WritingPiece> {
  return (await files.updatePiece(id, change)) ?? refuseMissing();
}

function refuseMissing(): never {
  throw new Refusal(404, 'Piece not found');
}
