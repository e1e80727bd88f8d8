import type { Express } from 'express';
import type { RouteContext } from './route-context.js';
import { type MountedRouter, ROUTES, type Stage } from './route-table.js';
import { serveTo } from './router-audience.js';

/** Mounts all routers in their order, and each stage in its place between them. */
export function mountRoutes(app: Express, context: RouteContext, stages: Record<Stage, () => void>): void {
  for (const route of ROUTES) {
    if (typeof route === 'string') {
      stages[route]();
      continue;
    }
    const router: MountedRouter = serveTo(route.audience, route.createRoutes(context));
    app.use(route.path, router);
    // Those after it find it in the context from the beginning.
    context.jobHelpers ??= router.jobHelpers;
  }
}
