/*
 * Joins the route groups of the writing studio into one router. Each group gets the same context,
 * and fact checking also gets the services, which a caller can replace, as the studio's test
 * server does with its own web search. Express tries the groups in the order in which they stand
 * here, so if two of them match a path, the earlier one gets the request first.
 */
import { Router } from 'express';
import { searchWeb } from '../../utils/web-search/web-search.js';
import { createComposeRoutes } from './composing/compose.js';
import { createInterviewRoutes } from './composing/interview.js';
import { createDraftRoutes } from './drafting/index.js';
import { createFactCheckRoutes } from './fact-check/index.js';
import { createFinalizeRoutes } from './finalizing/index.js';
import { createPieceRoutes } from './pieces/index.js';
import { createPressProfileRoutes } from './profiles/press-profiles.js';
import { createToneProfileRoutes } from './profiles/tone-profiles.js';
import { createCheckpointRoutes } from './refining/checkpoint.js';
import { createRefineRoutes } from './refining/refine.js';
import type { StudioContext, StudioServices } from './studio.js';

/** The writing studio: blog posts and press releases, from the brief to the text that can be published. */
export function createContentWritingRoutes(context: StudioContext, services: StudioServices = { searchWeb }) {
  return Router().use(
    createPieceRoutes(context),
    createToneProfileRoutes(context),
    createPressProfileRoutes(context),
    createDraftRoutes(context),
    createInterviewRoutes(context),
    createComposeRoutes(context),
    createRefineRoutes(context),
    createCheckpointRoutes(context),
    createFactCheckRoutes(context, services),
    createFinalizeRoutes(context),
  );
}
