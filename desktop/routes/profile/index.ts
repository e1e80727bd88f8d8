import { Router } from 'express';
import { createProfileStore } from '../../utils/profile-store/profile-store.js';
import { createActiveProfileRoute } from './active-profile.js';
import { createCanonicalProfileRoutes } from './canonical-profile.js';
import { createContextProfileRoutes } from './context-profile.js';
import { createInterfaceStorageRoutes } from './interface-storage.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';
import { createProfileSnapshotRoutes } from './snapshots.js';
import { createUserIdentityRoutes } from './user-identity.js';

export function createProfileRoutes(context: ProfileRoutesContext) {
  const profileStore = createProfileStore(context);
  return Router().use(
    createActiveProfileRoute(context),
    createUserIdentityRoutes(context),
    createInterfaceStorageRoutes(context),
    createContextProfileRoutes({ ...context, profileStore }),
    createProfileSnapshotRoutes(profileStore),
    createCanonicalProfileRoutes(profileStore),
  );
}
