import { Router } from 'express';
import type { MediaLibrary } from '#shared/projects/media-library.js';
import type { RouteContext } from '../server/route-context.js';
import { onFailure } from '../utils/system/http/refusal.js';
import { listImages } from '../utils/system/media-library/list-images.js';

type MediaLibraryContext = Pick<RouteContext, 'debugLog' | 'resolvedPaths' | 'projectIndexUtils'>;

/** Every image of the active profile. `/api/fs/raw` serves each by its project and path. */
export function createMediaLibraryRoutes(context: MediaLibraryContext) {
  return Router().get(
    '/media/library',
    onFailure({ error: 'Failed to scan media library' }),
    async (_req, res) => {
      const images = await listImages(context);
      res.json({ images, count: images.length } satisfies MediaLibrary);
    },
  );
}
