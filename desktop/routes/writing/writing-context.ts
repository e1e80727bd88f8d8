import type { Request, Response } from 'express';
import { recordOf } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PieceAnswer } from '#shared/writing/writing-requests.js';
import type { RouteContext } from '../../server/route-context.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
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
  | 'errands'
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

/** Those that a composition will fill. Whoever begins a text of their own meanwhile gets another one. */
export const piecesInMaking = new Set<string>();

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

/**
 * The handler of a route by which a model works for the studio, on the piece that the body names if it does. Every window finds
 * it at work under the name of the route with that of the piece, and can stop it.
 */
export function createStep(
  context: WritingContext,
  work: (req: Request, context: WritingContext, run: ErrandRun) => Promise<object>,
  {
    isAlone = false,
    endsWithPart = false,
  }: {
    /** For work of which there is one at a time. */
    isAlone?: boolean;
    /** What was done until the user has stopped it is answered as well. */
    endsWithPart?: boolean;
  } = {},
): (req: Request, res: Response) => Promise<void> {
  return context.errands.route(
    ({ path, body }) => [path.slice(1), !isAlone && recordOf(body).pieceId].filter(Boolean).join('/'),
    async (req, run) => {
      const answer = await work(req, withStop(context, run.signal), run);
      return hasPiece(answer) ? answerPiece(openWriting(context), req, answer) : answer;
    },
    { endsWithPart },
  );
}

/**
 * The answer with the history of its piece: as a list for the interface, which says `Prefer` in its requests, and with all
 * texts for programs.
 */
export async function answerPiece<Answer extends PieceAnswer>(
  files: WritingFiles,
  req: Pick<Request, 'get'>,
  answer: Answer,
): Promise<Answer> {
  const hasTexts = req.get('prefer') === undefined;
  return { ...answer, piece: await files.withHistory(answer.piece, { hasTexts }) };
}

function hasPiece(answer: object): answer is PieceAnswer {
  return 'piece' in answer;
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
  how?: Parameters<WritingFiles['updatePiece']>[2],
): Promise<WritingPiece> {
  return (await files.updatePiece(id, change, how)) ?? refuseMissing();
}

function refuseMissing(): never {
  throw new Refusal(404, 'Piece not found');
}
