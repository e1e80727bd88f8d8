import { Router } from 'express';
import { createPieceRoutes } from './pieces/index.js';
import { createPressProfileRoutes } from './profiles/press-profiles.js';
import { createToneProfileRoutes } from './profiles/tone-profiles.js';
import type { StudioContext } from './studio.js';

/** The writing studio: blog posts and press releases, from the brief to the text that can be published. */
export function createContentWritingRoutes(context: StudioContext) {
  return Router().use(
    createPieceRoutes(context),
    createToneProfileRoutes(context),
    createPressProfileRoutes(context),
  );
}
