import express, { Router } from 'express';
import { afterEach, expect, test, vi } from 'vitest';
import { loadRouteFactories, mountRoutes } from './mount-routes.js';
import type { RouteContext } from './route-context.js';

afterEach(() => vi.unstubAllEnvs());

/** Mounts one router and answers what its factory was given. */
function mountAlone(number: number, context: Partial<RouteContext>): Partial<RouteContext> {
  let received: Partial<RouteContext> = {};
  const createRoutes = (members: Partial<RouteContext>) => {
    received = members;
    return Router();
  };
  mountRoutes(express(), new Map([[number, createRoutes]]), context, [1, 63]);
  return received;
}

test('a feature joins by adding its module, and a module without its factory is noticed', async () => {
  const createTodoRoutes = () => Router();
  const factories = await loadRouteFactories({
    '../routes/todos/index.ts': async () => ({ createTodoRoutes }),
  });
  expect([...factories]).toEqual([[3, createTodoRoutes]]);
  await expect(loadRouteFactories({ '../routes/ideas.ts': async () => ({}) })).rejects.toThrow(
    'createIdeaRoutes',
  );
});

test('a router gets the members listed for it, and sees services that come later', () => {
  const context: Partial<RouteContext> = { activeProfileId: 'anna', KESTRELBAY_ROOT: '/data' };
  const members = mountAlone(50, context);
  expect(Object.keys(members).sort()).toEqual([
    'activeProfileId',
    'debugLog',
    'notebookManager',
    'settingsManager',
  ]);
  expect(members.notebookManager).toBeUndefined();
  const notebookManager = { getPage: async () => null };
  context.notebookManager = notebookManager;
  expect(members.notebookManager).toBe(notebookManager);
});

test('the ikigai model follows the profile folder of this run, not the settings', () => {
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', '/data/users/anna');
  expect(mountAlone(61, { getActiveProfileId: () => 'ben' }).getActiveProfileId?.()).toBe('anna');
});
