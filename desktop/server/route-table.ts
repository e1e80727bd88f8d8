/*
 * Keeps one ordered table that ties a route factory to an audience and a mount path, and derives
 * from it the types by which the server's context is checked. The helpers `user`, `everybody` and
 * `outside` all build their entries through `line`; the plain strings among them only mark places
 * in the order. Nothing is created here: the factories are listed uncalled, and whoever walks the
 * table has to call them with the context. Since the types at the end are read off the table
 * itself, a new entry extends them without a second list to maintain.
 */
import type { Router } from 'express';
import { createAgentActivityRoutes } from '../routes/agent-activity/index.js';
import { createAsyncQueryRoutes } from '../routes/async-query.js';
import { createBioRoutes } from '../routes/bio-generation/index.js';
import { createBookclubRoutes } from '../routes/book-club.js';
import { createChangeRegistryRoutes } from '../routes/change-registry.js';
import { createChatRoutes } from '../routes/chat/index.js';
import { createExportClaudeCodeRoutes } from '../routes/claude-code-export.js';
import { createClaudeCodeImportRoutes } from '../routes/claude-code-import/index.js';
import { createCollaborationRoutes } from '../routes/collaboration.js';
import { createCommandChannelRoutes } from '../routes/command-channel.js';
import { createConsentRoutes } from '../routes/consent.js';
import { createContextSurfaceV2Routes } from '../routes/context-surface-v2.js';
import { createCursorImportRoutes } from '../routes/cursor-import/index.js';
import { createCustomNodeExecuteRoutes } from '../routes/custom-node-execute.js';
import { createCustomNodeRoutes } from '../routes/custom-nodes/index.js';
import { createDailyInsightRoutes } from '../routes/daily-insight/index.js';
import { createDataManagementRoutes } from '../routes/data-management.js';
import { createDecisionRoutes } from '../routes/decisions.js';
import { createDistillationRoutes } from '../routes/distillation.js';
import { createExternalJournalRoutes } from '../routes/external-journal.js';
import { createFilesystemRoutes } from '../routes/filesystem/index.js';
import { createGlimmerworkRoutes } from '../routes/glimmerwork.js';
import { createHealthRoutes } from '../routes/health/index.js';
import { createHelpRoutes } from '../routes/help/index.js';
import { createIdeaMinerRoutes } from '../routes/idea-miners/index.js';
import { createIdeaRoutes } from '../routes/ideas/index.js';
import { createIkigaiRoutes } from '../routes/ikigai/index.js';
import { createImageGenRoutes } from '../routes/image-generation.js';
import { createImportIngestionRoutes } from '../routes/import-ingestion/index.js';
import { createInterestsRoutes } from '../routes/interests/index.js';
import { createJobRoutes } from '../routes/jobs/index.js';
import { createJournalRoutes } from '../routes/journal.js';
import { createKeystoneMinerRoutes } from '../routes/keystone-miner/index.js';
import { createKeystoneRoutes } from '../routes/keystones/index.js';
import { createLocalModelRoutes } from '../routes/local-models/index.js';
import { createLumoraGlobalRoutes } from '../routes/lumora-global/index.js';
import { createLumoraIdentityRoutes } from '../routes/lumora-identity/index.js';
import { createMcpManagementRoutes } from '../routes/mcp-servers/index.js';
import { createMediaLibraryRoutes } from '../routes/media-library.js';
import { createMemoryRoutes } from '../routes/memory/index.js';
import { createMemoryMdRoutes } from '../routes/memory-md.js';
import { createNewsRoutes } from '../routes/news/index.js';
import { createNotebookRoutes } from '../routes/notebook/index.js';
import { createNotificationRoutes } from '../routes/notifications.js';
import { createPreviewRoutes } from '../routes/preview.js';
import { createProfileRoutes } from '../routes/profile/index.js';
import { createProjectRoutes } from '../routes/projects/index.js';
import { createProposalMinerRoutes } from '../routes/proposal-miner.js';
import { createRoundtableRoutes } from '../routes/roundtable/index.js';
import { createScheduledTasksRoutes } from '../routes/scheduled-tasks/index.js';
import { createScratchpadRoutes } from '../routes/scratchpad.js';
import { createSessionBriefRoutes } from '../routes/session-brief.js';
import { createSettingsRoutes } from '../routes/settings/index.js';
import { createSyncRoutes } from '../routes/sync/index.js';
import { createTemplateRoutes } from '../routes/templates.js';
import { createTimelineRoutes } from '../routes/timeline/index.js';
import { createTodoRoutes } from '../routes/todos/index.js';
import { createTweetDraftsRoutes } from '../routes/tweet-drafts/index.js';
import { createTwitterImportRoutes } from '../routes/twitter-import/index.js';
import { createTwitterTrendsRoutes } from '../routes/twitter-trends/index.js';
import { createUsageRoutes } from '../routes/usage.js';
import { createWfpRoutes } from '../routes/wfp/index.js';
import { createContentWritingRoutes } from '../routes/writing/index.js';
import type { JobHelpers } from '../utils/jobs/registry/job-helpers.js';
import type { AskedMembers, RouteContext } from './route-context.js';
import type { RouterAudience } from './router-audience.js';

/** The router of the background jobs brings along how other features register theirs. */
export type MountedRouter = Router & { jobHelpers?: JobHelpers };

/**
 * Only the upper bound for the helpers' type parameter, not the type that the table stores. A
 * factory that takes `Pick<RouteContext, 'usageLog'>` fits, because a function that asks for less
 * can be handed the whole context, and a plain `Router` fits as a result because `jobHelpers` is
 * optional. The helpers stay generic so that this narrower parameter survives in the entry: typed
 * as `CreateRoutes`, each factory would seem to ask for the whole `RouteContext`, and
 * `MembersForRoutes` could no longer find a name that nobody supplies.
 */
type CreateRoutes = (context: RouteContext) => MountedRouter;

/** Programs outside are refused. */
const user = <Create extends CreateRoutes>(createRoutes: Create, path?: string) =>
  line('user', createRoutes, path);

/** Programs outside may ask as well, and are told what the user shares. */
const everybody = <Create extends CreateRoutes>(createRoutes: Create) => line('everybody', createRoutes);

/** What these answer is read by programs outside, whoever asks for it. */
const outside = <Create extends CreateRoutes>(createRoutes: Create, path?: string) =>
  line('outside', createRoutes, path);

/**
 * The return type is left to inference so that `createRoutes` keeps the exact type of the factory
 * given. The default path steps in whenever a helper passes `undefined`:
 * `user(createSettingsRoutes)` becomes `{ audience: 'user', createRoutes: createSettingsRoutes,
 * path: '/api' }`, while `user(createPreviewRoutes, '/')` keeps its '/'. `everybody` has no path
 * parameter, so its entries are bound to '/api'. As a function declaration this may stand below
 * the helpers that call it; the helpers are constants and must stay above `ROUTES`, which calls
 * them while the module loads.
 */
function line<Create extends CreateRoutes>(audience: RouterAudience, createRoutes: Create, path = '/api') {
  return { audience, createRoutes, path };
}

/**
 * Every router and who may ask it, in the order in which requests are offered to them. A new one goes to the end. It
 * is for the `user` until all that it answers comes from stores that tell programs outside only what is shared.
 *
 * The names between them stand for what `compose.ts` adds there itself.
 */
export const ROUTES = [
  user(createSettingsRoutes),
  'setup-endpoints',
  user(createLumoraIdentityRoutes),
  everybody(createTodoRoutes),
  everybody(createIdeaRoutes),
  everybody(createLocalModelRoutes),
  everybody(createKeystoneRoutes),
  user(createInterestsRoutes),
  user(createNewsRoutes),
  user(createTwitterTrendsRoutes),
  'memory-pipeline',
  everybody(createChatRoutes),
  user(createLumoraGlobalRoutes),
  user(createRoundtableRoutes),
  everybody(createProjectRoutes),
  everybody(createNotebookRoutes),
  'interface',
  everybody(createMemoryRoutes),
  user(createMcpManagementRoutes),
  user(createCustomNodeRoutes),
  user(createCustomNodeExecuteRoutes),
  everybody(createProfileRoutes),
  user(createFilesystemRoutes),
  user(createMediaLibraryRoutes),
  user(createBookclubRoutes),
  user(createDataManagementRoutes),
  user(createTemplateRoutes),
  user(createSyncRoutes),
  user(createJobRoutes),
  everybody(createImportIngestionRoutes),
  everybody(createCommandChannelRoutes),
  user(createKeystoneMinerRoutes),
  user(createIdeaMinerRoutes),
  user(createProposalMinerRoutes),
  everybody(createTimelineRoutes),
  user(createDailyInsightRoutes),
  user(createExportClaudeCodeRoutes),
  outside(createSessionBriefRoutes),
  everybody(createScratchpadRoutes),
  outside(createContextSurfaceV2Routes),
  everybody(createDecisionRoutes),
  everybody(createCollaborationRoutes),
  everybody(createAsyncQueryRoutes),
  everybody(createAgentActivityRoutes),
  everybody(createHelpRoutes),
  user(createScheduledTasksRoutes),
  user(createTweetDraftsRoutes),
  user(createContentWritingRoutes),
  user(createBioRoutes),
  user(createTwitterImportRoutes),
  everybody(createUsageRoutes),
  everybody(createExternalJournalRoutes),
  everybody(createJournalRoutes),
  outside(createWfpRoutes),
  user(createClaudeCodeImportRoutes),
  user(createCursorImportRoutes),
  everybody(createChangeRegistryRoutes),
  user(createDistillationRoutes),
  everybody(createMemoryMdRoutes),
  everybody(createImageGenRoutes),
  user(createGlimmerworkRoutes),
  user(createPreviewRoutes, '/'),
  user(createIkigaiRoutes),
  everybody(createHealthRoutes),
  user(createNotificationRoutes),
  user(createConsentRoutes),
] as const;

/**
 * The union of all entry types, objects and strings alike. It depends on the `as const` of the
 * table: without that, the stage names would widen to `string`, and `Stage` below would accept any
 * text, so a misspelt name would pass the compiler.
 */
type Line = (typeof ROUTES)[number];

export type Stage = Extract<Line, string>;

/** What the route modules ask for. An error here names a member that one of them asks for and nobody supplies. */
export type MembersForRoutes = Pick<RouteContext, AskedMembers<Exclude<Line, Stage>['createRoutes']>>;
