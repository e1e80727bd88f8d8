/*
 * Joins the routes of the writing studio's areas into one router, from pieces and sources to
 * drafting, refining, checking and exporting. The factories that take services share one set,
 * which a caller can hand in instead of the usual one. Express tries the joined routers in the
 * order they are listed, until one answers.
 */
import { Router } from 'express';
import { createComposeRoutes } from './composing/compose.js';
import { createInterviewRoutes } from './composing/interview.js';
import { createDraftKeeper } from './drafting/draft-keeper.js';
import { createDraftRoutes } from './drafting/index.js';
import { createExportRoutes } from './exporting/index.js';
import { createFactCheckRoutes } from './fact-check/index.js';
import { createFinalizeRoutes } from './finalizing/index.js';
import { createKeywordRoutes } from './keywords/index.js';
import { createPieceRoutes } from './pieces/index.js';
import { createVersionRoutes } from './pieces/versions.js';
import { createPressProfileRoutes } from './profiles/press-profiles.js';
import { createToneAnalysisRoutes } from './profiles/tone-analysis.js';
import { createToneProfileRoutes } from './profiles/tone-profiles.js';
import { createCheckpointRoutes } from './refining/checkpoint.js';
import { createRefineRoutes } from './refining/refine.js';
import { createResearchRoutes } from './research/index.js';
import { createFileSourceRoutes } from './sources/file-source.js';
import { createIngestedSourceRoutes } from './sources/ingested-source.js';
import { createPublishRoutes } from './sources/publish.js';
import { createSitemapRoutes } from './sources/refresh-sitemap.js';
import { createToneSampleRoutes } from './sources/tone-samples.js';
import { createUploadParser } from './sources/uploads.js';
import { createWritingServices, type WritingContext } from './writing-context.js';

/** The writing studio: blog posts and press releases, from the brief to the text that can be published. */
export function createContentWritingRoutes(context: WritingContext, services = createWritingServices()) {
  // Made once and handed to both the draft and the compose routes, so drafts from either way go
  // through the same keeper.
  const keepDraft = createDraftKeeper(context);
  // The order counts for the upload parser: it is bound to two paths and has to stand before the
  // routes that answer them, or a handler would run before its upload is parsed. A new route with
  // a fixed path likewise belongs before one whose parameter would match it.
  return Router().use(
    createPieceRoutes(context),
    createVersionRoutes(context),
    createSitemapRoutes(context, services),
    createPublishRoutes(context),
    createToneProfileRoutes(context),
    createToneAnalysisRoutes(context),
    createUploadParser('/content/sources/from-file', '/content/tone-profiles/parse-document'),
    createToneSampleRoutes(services),
    createFileSourceRoutes(),
    createIngestedSourceRoutes(context),
    createKeywordRoutes(context, services),
    createPressProfileRoutes(context),
    createDraftRoutes(context, keepDraft),
    createInterviewRoutes(context),
    createComposeRoutes(context, keepDraft),
    createRefineRoutes(context),
    createCheckpointRoutes(context),
    createFactCheckRoutes(context, services),
    createFinalizeRoutes(context),
    createExportRoutes(context, services),
    createResearchRoutes(context, services),
  );
}
