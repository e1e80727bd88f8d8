import { Router } from 'express';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { createAnswerSharingRoute } from './answer-sharing.js';
import { createArchivedMemoryRoutes } from './archived-memories.js';
import { createMemoGenerationRoute } from './memo-generation.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';
import { createFurtherResultsRoute } from './search/further-results.js';
import { createMemoryInfoRoute } from './search/memory-info.js';
import { createMemorySearchRoute } from './search/memory-search.js';
import { createMemoRoutes } from './search/memos.js';
import { createPastConversationRoutes } from './search/past-conversations.js';
import { createPlainSearchRoutes } from './search/plain-searches.js';
import { createSideQuestAsideRoute } from './side-quest-asides.js';
import { createMemorySourceRoutes } from './sources/memory-sources.js';

/** Everything that the interface and other features ask of memory, and single texts from a model. */
export function createMemoryRoutes(context: MemoryRoutesContext) {
  const router = Router();
  // Whole files, whatever project they tell of.
  router.use(['/memory-sources', '/past-conversations'], forUserOnly);
  router.use(createMemoGenerationRoute(context));
  router.use(createMemorySourceRoutes(context));
  router.use(createMemorySearchRoute(context));
  router.use(createFurtherResultsRoute(context));
  router.use(createMemoRoutes(context));
  router.use(createPastConversationRoutes(context));
  router.use(createPlainSearchRoutes(context));
  router.use(createMemoryInfoRoute(context));
  router.use(createArchivedMemoryRoutes(context));
  router.use(createSideQuestAsideRoute(context));
  router.use(createAnswerSharingRoute(context));
  return router;
}
