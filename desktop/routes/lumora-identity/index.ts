/*
 * Gathers six groups of routes under '/lumora' in a single router. They all receive the same
 * findProfile, built once from the context, so a request's profile is resolved alike in each
 * group.
 */
import { Router } from 'express';
import { createCycleRoutes } from './cycles.js';
import { createIdentityRoutes } from './identity.js';
import { createProfileFinder, type IdentityRoutesContext } from './identity-requests.js';
import { createKeystoneRoutes } from './keystones.js';
import { createNoteRoutes } from './notes.js';
import { createProposalRoutes } from './proposals.js';
import { createTransferRoutes } from './transfer.js';

/** What Lumora knows about herself, as the user sees it, carries it elsewhere and has a say in it. */
export function createLumoraIdentityRoutes(context: IdentityRoutesContext) {
  const { debugLog, errands, lumoraConversations, memoryManager, writeMemo } = context;
  const findProfile = createProfileFinder(context);
  // Express tries the groups in this order and passes a request on when a group has no matching
  // route, so for overlapping paths the earlier one wins.
  return Router().use(
    '/lumora',
    createIdentityRoutes(findProfile),
    createNoteRoutes({ findProfile, memoryManager, lumoraConversations }),
    createTransferRoutes(findProfile),
    createKeystoneRoutes({ findProfile, debugLog }),
    createProposalRoutes({ findProfile, memoryManager }),
    createCycleRoutes({ findProfile, errands, writeMemo, debugLog }),
  );
}
