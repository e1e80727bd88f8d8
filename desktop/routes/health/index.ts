import { Router } from 'express';
import { createCatalogRoutes } from './catalog-routes.js';
import { createConnectionTestRoute } from './connection-test.js';
import type { HealthRoutesContext } from './health-routes-context.js';
import { createKeyRoutes } from './key-routes.js';
import { createModelChoiceRoutes } from './model-choice-routes.js';
import { createProcessingRoutes } from './processing-routes.js';

/** Provider keys, connection tests and the choice of models. */
export function createHealthRoutes(context: HealthRoutesContext) {
  const router = Router();
  router.use(createKeyRoutes(context));
  router.use(createConnectionTestRoute(context));
  router.use(createCatalogRoutes(context));
  router.use(createModelChoiceRoutes(context));
  router.use(createProcessingRoutes(context));
  return router;
}
