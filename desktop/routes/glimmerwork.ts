import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type Request, Router } from 'express';
import { getActiveDataRoot, getDataFolders } from '#base/paths/data-root.js';
import type {
  CommissionedPiece,
  DrawnHand,
  GlimmerworkPiece,
  GlimmerworkProviders,
  KeptPieces,
} from '#shared/graph/glimmerwork.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { findLibraryDir } from '../server/interface-files.js';
import type { RouteContext } from '../server/route-context.js';
import { ARTIST_FAMILIES } from '../utils/canvas/glimmerwork/artists.js';
import { commissionPiece, readCategory, readSeed } from '../utils/canvas/glimmerwork/commission-piece.js';
import { drawHandForUI, normalizeMode } from '../utils/canvas/glimmerwork/hands.js';
import { listKeptPieces } from '../utils/canvas/glimmerwork/kept-pieces.js';
import { rewriteLibUrlsForLocal } from '../utils/canvas/glimmerwork/local-libraries.js';
import { readPiece } from '../utils/canvas/glimmerwork/piece-library.js';
import { isModelFile } from '../utils/models/local-models/files/model-names.js';
import { withStop } from '../utils/models/model-policy/with-stop.js';
import { onFailure, Refusal } from '../utils/system/http/refusal.js';

type GlimmerworkContext = Pick<
  RouteContext,
  | 'applicationDir'
  | 'debugLog'
  | 'desktopApp'
  | 'errands'
  | 'getModelForProvider'
  | 'getOrchestratorModel'
  | 'KESTRELBAY_ROOT'
  | 'providers'
  | 'writeText'
>;

/** Art that models make on commission: pages that run by themselves, kept in the profile. */
export function createGlimmerworkRoutes(context: GlimmerworkContext) {
  const { applicationDir, debugLog, desktopApp, errands, KESTRELBAY_ROOT, providers } = context;
  const getLibraryDir = () => join(getActiveDataRoot(KESTRELBAY_ROOT), 'glimmerwork-piece');
  const router = Router();

  router.post(
    '/glimmerwork/generate',
    onFailure({ error: 'Generation failed' }),
    errands.route(nameCommission, ({ body }, { signal }): Promise<CommissionedPiece> => {
      const services = {
        ...withStop(context, signal),
        libraryDir: getLibraryDir(),
        applicationVersion: desktopApp.version || 'dev',
      };
      return commissionPiece(services, recordOf(body), signal);
    }),
  );

  router.get(
    '/glimmerwork/pieces',
    onFailure({ error: 'Failed to list the pieces' }),
    async ({ query }, res) => {
      const wanted = { place: textOf(query.place), projectId: textOf(query.projectId) };
      res.json({ pieces: await listKeptPieces(getLibraryDir(), wanted) } satisfies KeptPieces);
    },
  );

  router.get(
    '/glimmerwork/piece/:slug',
    onFailure({ error: 'Failed to read piece' }),
    async ({ params }, res) => {
      const slug = params.slug.replace(/[^a-z0-9-]/gi, '');
      if (!slug) throw new Refusal(400, 'Invalid slug');
      const piece = await readPiece(getLibraryDir(), slug);
      if (!piece) throw new Refusal(404, 'Piece not found');
      const gwLibRoot = findLibraryDir(applicationDir);
      const { html, rewrites } = rewriteLibUrlsForLocal(piece.html, { gwLibRoot });
      if (rewrites.length > 0) debugLog(`[Glimmerwork] ${rewrites.length} library addresses made local`);
      res.json({ html, storedHtml: piece.html, manifest: piece.manifest } satisfies GlimmerworkPiece);
    },
  );

  router.get(
    '/glimmerwork/providers',
    onFailure({ error: 'Failed to list providers' }),
    async (_req, res) => {
      const artists: GlimmerworkProviders['providers'] = ARTIST_FAMILIES.filter(({ id }) =>
        providers.hasKey(id),
      );
      if (await hasLocalModel(KESTRELBAY_ROOT)) artists.push({ id: 'local', name: 'Local model' });
      res.json({ providers: artists } satisfies GlimmerworkProviders);
    },
  );

  router.post('/glimmerwork/draw', onFailure({ error: 'Failed to draw a hand' }), (req, res) => {
    const { category, axes, seed, mode = 'world' } = recordOf(req.body);
    const wanted = listOf(axes).filter((axis) => typeof axis === 'string');
    const hand = drawHandForUI(readCategory(category), wanted, readSeed(seed), normalizeMode(mode));
    res.json({ hand } satisfies DrawnHand);
  });

  return router;
}

/** Many may be at work at once, each for a place of its own on a canvas. */
function nameCommission({ body }: Request): string | null {
  const place = textOf(recordOf(body).place);
  return place ? `art/${place}` : null;
}

async function hasLocalModel(dataRoot: string): Promise<boolean> {
  // The folder comes with the first model.
  const files = await readdir(getDataFolders(dataRoot).LOCAL_MODELS_DIR_PATH).catch(() => []);
  return files.some(isModelFile);
}
