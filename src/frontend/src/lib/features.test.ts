/*
 * Checks the flags of `features.ts` against what the code holds: route modules by their paths,
 * node types, views, and the text of the profile routes. The comparison works both ways, so a flag
 * that is set too early fails like one that is forgotten once its feature is there.
 */
import { expect, test } from 'vitest';
import { hasView } from '../app/views.js';
import { NODE_TYPES } from '../canvas/nodes/node-types.js';
import { type Feature, isBuilt } from './features.js';

/** Only their names: none of them is loaded. */
const routeModules = Object.keys(
  import.meta.glob(['../../../../desktop/routes/*.ts', '../../../../desktop/routes/*/index.ts']),
);
const hasRoutes = (name: string) =>
  routeModules.some((path) => path.endsWith(`/${name}.ts`) || path.endsWith(`/${name}/index.ts`));

/**
 * The source text of these modules, joined into one string, so that a route can be found by its
 * quoted path without running any of them.
 */
const profileRoutes = Object.values(
  import.meta.glob('../../../../desktop/routes/profile/*.ts', {
    query: '?raw',
    import: 'default',
    eager: true,
  }),
).join();

test.each<[Feature, isThere: boolean]>([
  ['agentCommands', hasRoutes('command-channel')],
  ['codingSessions', hasRoutes('claude-code-import')],
  ['contextProfile', Object.hasOwn(NODE_TYPES, 'contextProfile')],
  ['customNodes', hasRoutes('custom-nodes')],
  ['glimmerwork', hasRoutes('glimmerwork')],
  ['imageGeneration', hasRoutes('image-gen') && Object.hasOwn(NODE_TYPES, 'imageGen')],
  ['localModels', hasRoutes('local-models')],
  ['mediaLibrary', hasRoutes('media-library')],
  ['profileGeneration', profileRoutes.includes("'/profile/propose-updates'")],
  ['profileScreen', hasView('contextProfile')],
  ['projectManager', hasView('projectManager')],
  ['roundtable', hasRoutes('roundtable')],
  ['socialDrafts', hasRoutes('tweet-drafts')],
  ['templates', hasRoutes('templates')],
  ['todos', hasRoutes('todos')],
  ['twitterTrends', hasRoutes('twitter-trends')],
])('users see the controls of %s as soon as it is there, and not before', (feature, isThere) => {
  expect(isBuilt(feature)).toBe(isThere);
});
