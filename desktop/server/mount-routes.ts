import type { Express } from 'express';
import type { RouteContext } from './route-context.js';
import { type MountedRouter, ROUTES, type Stage } from './route-table.js';
import { type RouterAudience, serveTo } from './router-audience.js';

type LoadedRoute = {
  audience: RouterAudience;
  path: string;
  createRoutes: (context: RouteContext) => MountedRouter;
};

/** Loads all route modules at once: one after the other they would cost most of the start's time. */
export function loadRoutes(): Promise<(LoadedRoute | Stage)[]> {
  return Promise.all(
    ROUTES.map(async (line) => {
      if (typeof line === 'string') return line;
      const { audience, path, load } = line;
      return { audience, path, createRoutes: await load() };
    }),
  );
}

/** Mounts all routers in their order, and each stage in its place between them. */
export function mountRoutes(
  app: Express,
  routes: readonly (LoadedRoute | Stage)[],
  context: RouteContext,
  stages: Record<Stage, () => void>,
): void {
  for (const route of routes) {
    if (typeof route === 'string') {
      stages[route]();
      continue;
    }
    const router = serveTo(route.audience, route.createRoutes(context));
    app.use(route.path, router);
    // Those after it find it in the context from the beginning.
    context.jobHelpers ??= router.jobHelpers;
  }
}
