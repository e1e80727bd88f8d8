/*
 * Answers with the id, name, kind and folder of the profile in use, worked out anew for each
 * request.
 */
import { basename } from 'node:path';
import { Router } from 'express';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { textOf } from '#shared/values/unknown-values.js';
import { readMetadata, readProfileId } from '../../utils/system/profiles/profile-metadata.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';

/** Tells the interface whose data it shows. */
export function createActiveProfileRoute({ desktopApp }: Pick<ProfileRoutesContext, 'desktopApp'>) {
  return Router().get('/active-profile', (_req, res) => {
    const userDataRoot = process.env.KESTRELBAY_USER_DATA_DIR || desktopApp.userDataDir;
    const folderName = basename(userDataRoot);
    // Metadata is read just when the environment names the folder. Otherwise, or when there is
    // none, the folder's name serves as the name and the type is "human", as it is for any type
    // but "ai".
    const metadata = process.env.KESTRELBAY_USER_DATA_DIR ? readMetadata(userDataRoot) : null;
    res.json({
      id: readProfileId(userDataRoot),
      name: metadata ? textOf(metadata.name) : folderName,
      type: metadata?.type === 'ai' ? 'ai' : 'human',
      userDataRoot,
    } satisfies ActiveProfile);
  });
}
