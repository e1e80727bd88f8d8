import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type ErrorRequestHandler, Router } from 'express';
import { getActiveDataRoot, getDataFolders } from '../../src/backend/base/paths/data-root.js';
import type {
  CommissionedPiece,
  DrawnHand,
  GlimmerworkPiece,
  GlimmerworkProviders,
} from '../../src/shared/glimmerwork.js';
import { errorMessage, listOf, recordOf } from '../../src/shared/unknown-values.js';
import { findLibraryDir } from '../server/interface-files.js';
import type { RouteContext } from '../server/route-context.js';
import { ARTIST_FAMILIES } from '../utils/canvas/glimmerwork/artists.js';
import {
  commissionPiece,
  NoPieceError,
  readCategory,
  readSeed,
} from '../utils/canvas/glimmerwork/commission-piece.js';
import { drawHandForUI, normalizeMode } from '../utils/canvas/glimmerwork/hands.js';
import { rewriteLibUrlsForLocal } from '../utils/canvas/glimmerwork/local-libraries.js';
import { readPiece } from '../utils/canvas/glimmerwork/piece-library.js';
import { isModelFile } from '../utils/models/local-models/files/model-names.js';
import { failWith, Refusal } from '../utils/system/http/refusal.js';

type GlimmerworkContext = Pick<
  RouteContext,
  | 'applicationDir'
  | 'debugLog'
  | 'desktopApp'
  | 'getModelForProvider'
  | 'getOrchestratorModel'
  | 'KESTRELBAY_ROOT'
  | 'providers'
>;

/** Art that models make on commission: pages that run by themselves, kept in the profile. */
export function createGlimmerworkRoutes(context: GlimmerworkContext) {
  const { applicationDir, debugLog, desktopApp, KESTRELBAY_ROOT, providers } = context;
  const getLibraryDir = () => join(getActiveDataRoot(KESTRELBAY_ROOT), 'glimmerwork-piece');
  const router = Router();

  router.post('/glimmerwork/generate', async (req, res) => {
    const services = {
      ...context,
      libraryDir: getLibraryDir(),
      applicationVersion: desktopApp.version || 'dev',
    };
    res.json((await commissionPiece(services, recordOf(req.body))) satisfies CommissionedPiece);
  });
  router.use('/glimmerwork/generate', failWithDetails('Generation failed'));

  router.get('/glimmerwork/piece/:slug', async ({ params }, res) => {
    const slug = params.slug.replace(/[^a-z0-9-]/gi, '');
    if (!slug) throw new Refusal(400, 'Invalid slug');
    const piece = await readPiece(getLibraryDir(), slug);
    if (!piece) throw new Refusal(404, 'Piece not found');
    const gwLibRoot = findLibraryDir(applicationDir);
    const { html, rewrites } = rewriteLibUrlsForLocal(piece.html, { gwLibRoot });
    if (rewrites.length > 0) debugLog(`[Glimmerwork] ${rewrites.length} library addresses made local`);
    res.json({ html, storedHtml: piece.html, manifest: piece.manifest } satisfies GlimmerworkPiece);
  });
  router.use('/glimmerwork/piece', failWithDetails('Failed to read piece'));

  router.get(
    '/glimmerwork/providers',
    async (_req, res) => {
      const artists: GlimmerworkProviders['providers'] = ARTIST_FAMILIES.filter(({ id }) =>
        providers.hasKey(id),
      );
      if (await hasLocalModel(KESTRELBAY_ROOT)) artists.push({ id: 'local', name: 'Local model' });
      res.json({ providers: artists } satisfies GlimmerworkProviders);
    },
    failWith(() => 'Failed to list providers'),
  );

  router.post(
    '/glimmerwork/draw',
    (req, res) => {
      const { category, axes, seed, mode = 'world' } = recordOf(req.body);
      const wanted = listOf(axes).filter((axis) => typeof axis === 'string');
      const hand = drawHandForUI(readCategory(category), wanted, readSeed(seed), normalizeMode(mode));
      res.json({ hand } satisfies DrawnHand);
    },
    failWith(() => 'Failed to draw a hand'),
  );

  return router;
}

async function hasLocalModel(dataRoot: string): Promise<boolean> {
  // The folder comes with the first model.
  const files = await readdir(getDataFolders(dataRoot).LOCAL_MODELS_DIR_PATH).catch(() => []);
  return files.some(isModelFile);
}

function failWithDetails(failure: string): ErrorRequestHandler {
  return (error, _req, res, next) => {
    if (error instanceof NoPieceError) {
      res.status(error.status).json({ error: error.message, reasons: error.reasons });
    } else if (error instanceof Refusal) next(error);
    else res.status(500).json({ error: failure, details: errorMessage(error) });
  };
}
