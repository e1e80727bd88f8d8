/*
 * Joins the route groups of the profile into one router. A single profile store is made from the
 * context, and the groups that need it get it either directly or inside `services`, so they all
 * read and write through the same one. Groups that are handed the bare context do without it.
 */
import { Router } from 'express';
import { createProfileStore } from '../../utils/profile/profile-store/profile-store.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { createActiveProfileRoute } from './active-profile.js';
import { createCanonicalProfileRoutes } from './canonical-profile.js';
import { createContextProfileRoutes } from './context-profile.js';
import { createExportProfileRoute } from './export-profile.js';
import { createGenerateSummaryRoute } from './generate-summary.js';
import { createGuidedProfileRoutes } from './guided-profile.js';
import { createIdentitySummaryRoutes } from './identity-summary.js';
import { createInterfaceStorageRoutes } from './interface-storage.js';
import { createPartnershipRoutes } from './partnerships.js';
import type { ProfileRoutesContext, ProfileServices } from './profile-routes-context.js';
import { createProposalRoutes } from './proposals.js';
import { createProfileSnapshotRoutes } from './snapshots.js';
import { createUserIdentityRoutes } from './user-identity.js';

/**
 * Express asks handlers in the order in which they were added, so the guard must stay ahead of the
 * groups: behind them, the storage routes would answer before it was asked. It is bound to one
 * path, and requests for other paths pass it by.
 */
export function createProfileRoutes(context: ProfileRoutesContext) {
  const profileStore = createProfileStore(context);
  const services: ProfileServices = { ...context, profileStore };
  // The interface keeps there whatever it shows.
  return Router()
    .use('/interface-storage', forUserOnly)
    .use(
      createIdentitySummaryRoutes(services),
      createActiveProfileRoute(context),
      createUserIdentityRoutes(services),
      createInterfaceStorageRoutes(context),
      createContextProfileRoutes(services),
      createExportProfileRoute(services),
      createProfileSnapshotRoutes(profileStore),
      createCanonicalProfileRoutes(profileStore),
      createGuidedProfileRoutes(services),
      createGenerateSummaryRoute(services),
      createProposalRoutes(services),
      createPartnershipRoutes(context),
    );
}
