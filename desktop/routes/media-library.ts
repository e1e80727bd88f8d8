import { Router } from 'express';
import type { RouteContext } from '../server/route-context.js';
import { answerSurvey } from '../utils/system/file-surveys/answer-survey.js';
import { onFailure } from '../utils/system/http/refusal.js';
import { findImageFolders } from '../utils/system/media-library/find-image-folders.js';

type MediaLibraryContext = Pick<RouteContext, 'debugLog' | 'resolvedPaths' | 'projectIndexUtils'>;

/** Every image of the active profile. `/api/fs/raw` serves each by its project and path. */
export function createMediaLibraryRoutes(context: MediaLibraryContext) {
  return Router().get(
    '/media/library',
    onFailure({ error: 'Failed to scan media library' }),
    async (_req, res) => {
      await answerSurvey(res, 'mediaLibrary', await findImageFolders(context));
    },
  );
}
