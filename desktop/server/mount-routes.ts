import type { Express } from 'express';
import type { RouteContext } from './route-context.js';
import { MOUNT_POINTS, type MountedRouter, ROUTES, type RouteFactory } from './route-table.js';
import { type RouterAudience, serveTo } from './router-audience.js';

type LoadedRoute = { number: number; audience: RouterAudience; createRoutes: RouteFactory };

/** Loads all route modules at once: one after the other they would cost most of the start's time. */
export async function loadRoutes(): Promise<LoadedRoute[]> {
  const audiences = ['user', 'everybody', 'outside'] as const;
  const routes = await Promise.all(
    audiences.flatMap((audience) =>
      Object.entries(ROUTES[audience]).map(async ([number, load]) => {
        return { number: Number(number), audience, createRoutes: await load() };
      }),
    ),
  );
  return routes.sort((a, b) => a.number - b.number);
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
    .map(({ number, audience, createRoutes }) => {
      const router = serveTo(audience, createRoutes(context));
      app.use(MOUNT_POINTS[number] ?? '/api', router);
      return router;
    });
}
