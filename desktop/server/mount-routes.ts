import type { Express } from 'express';
import type { RouteContext } from './route-context.js';
import { MOUNT_POINTS, type MountedRouter, ROUTES, type RouteFactory } from './route-table.js';

type LoadedRoute = { number: number; createRoutes: RouteFactory };

/** Loads all route modules at once: one after the other they would cost most of the start's time. */
export function loadRoutes(): Promise<LoadedRoute[]> {
  // Entries come by ascending number, however the table is written.
  return Promise.all(
    Object.entries(ROUTES).map(async ([number, load]) => {
      return { number: Number(number), createRoutes: await load() };
    }),
  );
}

/** Mounts the routers whose numbers lie between `first` and `last`. */
export function mountRoutes(
  app: Express,
  routes: LoadedRoute[],
  context: RouteContext,
  [first, last]: [first: number, last: number],
): MountedRouter[] {
  return routes
    .filter(({ number }) => number >= first && number <= last)
    .map(({ number, createRoutes }) => {
      const router = createRoutes(context);
      app.use(MOUNT_POINTS[number] ?? '/api', router);
      return router;
    });
}
