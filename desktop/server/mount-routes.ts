import type { Express, Router } from 'express';
import type { RouteContext } from './route-context.js';
import { ROUTE_TABLE, type RouteRow } from './route-table.js';
import type { JobHelpers } from './service-types.js';

type RouteModule = Record<string, unknown>;
type RouteModules = Record<string, () => Promise<RouteModule>>;

/** The router of the background jobs brings along how other features register theirs. */
type MountedRouter = Router & { jobHelpers?: JobHelpers };

type RouteFactory = (context: Partial<RouteContext>) => MountedRouter;

/** By their numbers in the route table. */
type RouteFactories = ReadonlyMap<number, RouteFactory>;

const routeModules: RouteModules = import.meta.glob<RouteModule>([
  '../routes/*.ts',
  '../routes/*/index.ts',
  '!../routes/*.test.ts',
]);

/** Loads all route modules at once: one after the other they would cost most of the start's time. */
export async function loadRouteFactories(modules: RouteModules = routeModules): Promise<RouteFactories> {
  const factories = new Map<number, RouteFactory>();
  await Promise.all(
    ROUTE_TABLE.map(async ({ number, module, factory }) => {
      const load = modules[`../routes/${module}.ts`] ?? modules[`../routes/${module}/index.ts`];
      if (!load) return;
      const create = (await load())[factory];
      if (typeof create !== 'function') throw new Error(`The route module ${module} lacks ${factory}`);
      factories.set(number, create as RouteFactory);
    }),
  );
  return factories;
}

/** Mounts the routers whose numbers lie between `first` and `last`, in the order of the table. */
export function mountRoutes(
  app: Express,
  factories: RouteFactories,
  context: Partial<RouteContext>,
  [first, last]: [first: number, last: number],
): MountedRouter[] {
  const routers: MountedRouter[] = [];
  for (const row of ROUTE_TABLE) {
    const create = factories.get(row.number);
    if (!create || row.number < first || row.number > last) continue;
    const router = create(selectMembers(row, context));
    app.use(row.mountAt ?? '/api', router);
    routers.push(router);
  }
  return routers;
}

/** Each factory gets its own members only, so that what a feature depends on can be read in the table. */
function selectMembers(row: RouteRow, context: Partial<RouteContext>): Partial<RouteContext> {
  const { members, getters = [], overrides = {} } = row;
  const selected: Partial<RouteContext> = {};
  for (const name of members) Object.assign(selected, { [name]: context[name] });
  for (const name of getters) {
    Object.defineProperty(selected, name, { get: () => context[name], enumerable: true });
  }
  return Object.assign(selected, overrides);
}
