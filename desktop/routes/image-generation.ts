/*
 * Offers two routes: one lists the picture providers whose account has a key, the other turns a
 * prompt into a stored image. A generate request passes its checks first, then goes to the
 * provider, and the answer is logged, decoded and written to a workspace before the client gets a
 * description of the file. Whatever goes wrong on the way is thrown, mostly as a Refusal that
 * carries its HTTP status. Both routes pick the model with the same helper.
 */
import { type Request, Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { type PathProof, resolveWithinRoot } from '#base/paths/path-policy.js';
import type { GeneratedImage, ImageProviderInfo } from '#shared/chat/image-generation.js';
import { MAKERS, MODEL_FAMILIES } from '#shared/models/catalog.js';
import { PICTURE_PROVIDERS, type PictureProvider } from '#shared/models/pictures.js';
import { findFacts } from '#shared/models/serving-model.js';
import { anyOf } from '#shared/texts/any-of.js';
import { findPictureType, pictureEnding } from '#shared/values/picture-type.js';
import { ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import type { ErrandRun } from '../utils/jobs/errands/errands.js';
import { describeImageFailure } from '../utils/models/image-generation/image-failures.js';
import { maskPrompt } from '../utils/models/image-generation/mask-prompt.js';
import { requestImage } from '../utils/models/image-generation/request-image.js';
import { writeImageOutput } from '../utils/models/image-generation/write-image-output.js';
import { logApiUsage } from '../utils/models/usage-log/log-api-usage.js';
import { onFailure, Refusal, requireSafe } from '../utils/system/http/refusal.js';
import { type ImageDimensions, readImageDimensions } from '../utils/system/images/image-header.js';
import { GENERATED_IMAGES } from '../utils/system/storage/storage-paths.js';

type ImageGenContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'errands'
  | 'providers'
  | 'projectIndexUtils'
  | 'resolvedPaths'
  | 'settingsManager'
  | 'usageLog'
  | 'clock'
>;

/**
 * Applies to the raw prompt before characters are dropped, so a slug usually ends up shorter than
 * this.
 */
const MAX_SLUG_LENGTH = 60;

const PROVIDER_IDS = anyOf(Object.keys(PICTURE_PROVIDERS).map((id) => `'${id}'`));

/** Has an image made from a text, and keeps it in the project, or beside all projects when there is none. */
export function createImageGenRoutes(context: ImageGenContext) {
  const {
    debugLog,
    errands,
    providers,
    projectIndexUtils,
    resolvedPaths,
    settingsManager,
    usageLog,
    clock = systemClock,
  } = context;
  const router = Router();

  router.get('/image-gen/providers', onFailure({ error: 'Failed to list providers' }), (_req, res) => {
    // Keys belong to accounts, not to provider ids, so the check goes through the account here and
    // in generate alike.
    const usable = Object.values(PICTURE_PROVIDERS).filter(({ account }) => providers.hasKey(account));
    res.json({ providers: usable.map(describe) } satisfies { providers: ImageProviderInfo[] });
  });

  router.post(
    '/image-gen/generate',
    onFailure({ error: 'Failed to generate image' }),
    errands.route(nameNode, generate),
  );

  // Cheap checks come first and throw 400, so a bad request never reaches the provider. The signal
  // comes from the errand and is handed on to the provider call, which lets a cancelled errand end
  // the drawing.
  async function generate(request: Request, { signal }: ErrandRun): Promise<GeneratedImage> {
    const body = recordOf(request.body);
    const given = textOf(body.prompt).trim();
    if (!given) throw new Refusal(400, 'Prompt is required and must be a non-empty string');
    const provider = ownValue(PICTURE_PROVIDERS, textOf(body.provider));
    if (!provider) throw new Refusal(400, `Provider must be ${PROVIDER_IDS}`);
    const { id, account } = provider;
    if (!providers.hasKey(account)) throw new Refusal(400, `${MAKERS[account]} API key not configured`);

    const projectId = textOf(body.projectId);
    // Before the provider is asked: an image that could not be kept would cost all the same.
    await findWorkspace(projectId);
    // This is the model asked for. The provider call returns a model of its own, and that one goes
    // into the usage log and the answer; this one is used again only to describe a failure.
    const wanted = chooseModel(provider, textOf(body.model));
    // Models read the name of the file as well, so that comes from the masked prompt too.
    const { masked: prompt, notice } = settingsManager.getSettings().redactPII
      ? maskPrompt(given)
      : { masked: given };
    const [size, quality] = [textOf(body.size), textOf(body.quality)];
    const wish = { prompt, model: wanted, size, quality, signal };
    const drawing = requestImage(providers, provider, wish);
    const { model, image, response } = await drawing.catch((error: unknown) => {
      // An aborted errand rethrows the reason of its signal here, otherwise a cancellation would
      // be reported as a failure of the provider.
      signal.throwIfAborted();
      const { status, error: message, ...more } = describeImageFailure(provider, wanted, error);
      throw new Refusal(status, message, more);
    });
    // Logged before the image is decoded, so an answer without a usable image is still counted.
    // Nothing waits for the log, so it does not delay the response.
    void logApiUsage(usageLog, debugLog, {
      provider: account,
      model,
      response,
      route: '/api/image-gen/generate',
      feature: 'image-gen',
      projectId: projectId || null,
    });
    const bytes = decode(provider, image);
    // The type is read from the bytes, with PNG as the fallback. The file ending is derived from
    // the same value, so the name and the reported type agree.
    const mimeType = findPictureType(bytes) ?? 'image/png';
    return {
      success: true,
      // Where the project is now: a deleted one must get no folder again.
      ...(await store(await findWorkspace(projectId), `${slugOf(prompt)}.${pictureEnding(mimeType)}`, bytes)),
      projectId: projectId || 'profile',
      fileSize: bytes.length,
      dimensions: getImageDimensions(bytes),
      provider: id,
      model,
      mimeType,
      ...(notice && { notice }),
    };
  }

  /** Who draws today: the wanted model or its successor, and where the provider has neither, the usual one. */
  function chooseModel({ models }: PictureProvider, wanted: string): string {
    // The first key of the table counts as the usual model, so the order of the entries matters.
    // It also goes through findServing and may be replaced by a successor.
    const [usual = ''] = Object.keys(models);
    const serving = providers.findServing(wanted);
    return Object.hasOwn(models, serving) ? serving : providers.findServing(usual);
  }

  function describe(provider: PictureProvider): ImageProviderInfo {
    const { id, sizes = ['1024x1024'], qualities = ['standard'] } = provider;
    const model = chooseModel(provider, '');
    return { id, name: findFacts(model)?.name ?? model, model, sizes, qualities };
  }

  // An empty id and 'profile' both mean the projects folder itself. That folder is the root, so it
  // resolves only with allowRoot.
  async function findWorkspace(projectId: string): Promise<PathProof> {
    const { projectsPath } = resolvedPaths;
    return requireSafe(
      projectId && projectId !== 'profile'
        ? await projectIndexUtils.getProjectWorkspaceResolution(projectId, projectsPath)
        : resolveWithinRoot(projectsPath, '.', { allowRoot: true }),
    );
  }

  /** Under the first free millisecond, so that two images of one prompt never share a name. */
  async function store(workspace: PathProof, name: string, bytes: Uint8Array) {
    // Relies on the write failing with EEXIST when the name is taken. If 1000_heron.png exists,
    // the next try is 1001_heron.png; any other error ends the loop and the request.
    for (let timeMs = clock.now(); ; timeMs++) {
      const fileName = `${timeMs}_${name}`;
      try {
        const { fullPath } = await writeImageOutput({ workspace, fileName, bytes });
        return { filePath: `${GENERATED_IMAGES}/${fileName}`, fullPath, fileName };
      } catch (error) {
        if (recordOf(error).code !== 'EEXIST') throw error;
      }
    }
  }

  return router;
}

/** Only a node waits for its image while the user is elsewhere. */
function nameNode({ body }: Request): string | null {
  const place = textOf(recordOf(body).place);
  return place ? `image/${place}` : null;
}

/**
 * Tells two failures apart: undefined means that the provider sent no image, an empty string that
 * it sent one without data. Both end as a 500.
 */
function decode({ account }: PictureProvider, image: string | undefined): Buffer {
  if (image) return Buffer.from(image, 'base64');
  const family = MODEL_FAMILIES[account];
  throw new Refusal(
    500,
    image === undefined
      ? `${family} did not return an image. Try a different prompt.`
      : `${family} returned empty image data`,
  );
}

/**
 * The image is already stored when this runs, so an unreadable header gives 0 by 0 instead of
 * failing the request.
 */
function getImageDimensions(bytes: Uint8Array): ImageDimensions {
  try {
    return readImageDimensions(bytes);
  } catch {
    return { width: 0, height: 0 };
  }
}

function slugOf(prompt: string): string {
  // 'A red fox, at dawn!' becomes 'a-red-fox-at-dawn'. Slashes and dots are dropped, so a prompt
  // cannot add folders to the file name. Runs of dashes are collapsed before the ends are trimmed,
  // because the trim takes just one dash from each end.
  const slug = prompt
    .slice(0, MAX_SLUG_LENGTH)
    .replaceAll(/[^\p{L}\p{M}\p{N}\s_-]/gu, '')
    .replaceAll(/\s+/g, '-')
    .replaceAll(/-+/g, '-')
    .replaceAll(/^-|-$/g, '')
    .toLowerCase();
  // A prompt such as '?!' leaves nothing over, and the file still needs a name.
  return slug || 'image';
}
