import type { Router } from 'express';
import type { JobHelpers } from '../utils/jobs/registry/job-helpers.js';
import type { AskedMembers, RouteContext } from './route-context.js';
import type { RouterAudience } from './router-audience.js';

/** The router of the background jobs brings along how other features register theirs. */
export type MountedRouter = Router & { jobHelpers?: JobHelpers };

type LoadFactory = () => Promise<(context: RouteContext) => MountedRouter>;

/** Programs outside are refused. */
const user = <Load extends LoadFactory>(load: Load, path?: string) => line('user', load, path);

/** Programs outside may ask as well, and are told what the user shares. */
const everybody = <Load extends LoadFactory>(load: Load) => line('everybody', load);

/** What these answer is read by programs outside, whoever asks for it. */
const outside = <Load extends LoadFactory>(load: Load, path?: string) => line('outside', load, path);

function line<Load extends LoadFactory>(audience: RouterAudience, load: Load, path = '/api') {
  return { audience, load, path };
}

/**
 * Every route module and who may ask it, in the order in which requests are offered to them. A new one goes to the end. It
 * is for the `user` until all that it answers comes from stores that tell programs outside only what is shared.
 *
 * The names between them stand for what `compose.ts` adds there itself.
 */
export const ROUTES = [
  user(async () => (await import('../routes/settings/index.js')).createSettingsRoutes),
  'setup-endpoints',
  user(async () => (await import('../routes/lumora-identity/index.js')).createLumoraIdentityRoutes),
  everybody(async () => (await import('../routes/todos/index.js')).createTodoRoutes),
  everybody(async () => (await import('../routes/ideas/index.js')).createIdeaRoutes),
  everybody(async () => (await import('../routes/local-models/index.js')).createLocalModelRoutes),
  everybody(async () => (await import('../routes/keystones/index.js')).createKeystoneRoutes),
  user(async () => (await import('../routes/interests/index.js')).createInterestsRoutes),
  user(async () => (await import('../routes/news/index.js')).createNewsRoutes),
  user(async () => (await import('../routes/twitter-trends/index.js')).createTwitterTrendsRoutes),
  'memory-pipeline',
  everybody(async () => (await import('../routes/chat/index.js')).createChatRoutes),
  user(async () => (await import('../routes/lumora-global/index.js')).createLumoraGlobalRoutes),
  user(async () => (await import('../routes/roundtable/index.js')).createRoundtableRoutes),
  everybody(async () => (await import('../routes/projects/index.js')).createProjectRoutes),
  everybody(async () => (await import('../routes/notebook/index.js')).createNotebookRoutes),
  'interface',
  everybody(async () => (await import('../routes/memory/index.js')).createMemoryRoutes),
  user(async () => (await import('../routes/mcp-servers/index.js')).createMcpManagementRoutes),
  user(async () => (await import('../routes/custom-nodes/index.js')).createCustomNodeRoutes),
  user(async () => (await import('../routes/custom-node-execute.js')).createCustomNodeExecuteRoutes),
  everybody(async () => (await import('../routes/profile/index.js')).createProfileRoutes),
  user(async () => (await import('../routes/filesystem/index.js')).createFilesystemRoutes),
  user(async () => (await import('../routes/media-library.js')).createMediaLibraryRoutes),
  user(async () => (await import('../routes/book-club.js')).createBookclubRoutes),
  user(async () => (await import('../routes/data-management.js')).createDataManagementRoutes),
  user(async () => (await import('../routes/templates.js')).createTemplateRoutes),
  user(async () => (await import('../routes/sync/index.js')).createSyncRoutes),
  user(async () => (await import('../routes/jobs/index.js')).createJobRoutes),
  everybody(async () => (await import('../routes/import-ingestion/index.js')).createImportIngestionRoutes),
  everybody(async () => (await import('../routes/command-channel.js')).createCommandChannelRoutes),
  user(async () => (await import('../routes/keystone-miner/index.js')).createKeystoneMinerRoutes),
  user(async () => (await import('../routes/idea-miners/index.js')).createIdeaMinerRoutes),
  user(async () => (await import('../routes/proposal-miner.js')).createProposalMinerRoutes),
  everybody(async () => (await import('../routes/timeline/index.js')).createTimelineRoutes),
  user(async () => (await import('../routes/daily-insight/index.js')).createDailyInsightRoutes),
  user(async () => (await import('../routes/claude-code-export.js')).createExportClaudeCodeRoutes),
  outside(async () => (await import('../routes/session-brief.js')).createSessionBriefRoutes),
  everybody(async () => (await import('../routes/scratchpad.js')).createScratchpadRoutes),
  outside(async () => (await import('../routes/context-surface-v2.js')).createContextSurfaceV2Routes),
  everybody(async () => (await import('../routes/decisions.js')).createDecisionRoutes),
  everybody(async () => (await import('../routes/collaboration.js')).createCollaborationRoutes),
  everybody(async () => (await import('../routes/async-query.js')).createAsyncQueryRoutes),
  everybody(async () => (await import('../routes/agent-activity/index.js')).createAgentActivityRoutes),
  everybody(async () => (await import('../routes/help/index.js')).createHelpRoutes),
  user(async () => (await import('../routes/scheduled-tasks/index.js')).createScheduledTasksRoutes),
  user(async () => (await import('../routes/tweet-drafts/index.js')).createTweetDraftsRoutes),
  user(async () => (await import('../routes/writing/index.js')).createContentWritingRoutes),
  user(async () => (await import('../routes/bio-generation/index.js')).createBioRoutes),
  user(async () => (await import('../routes/twitter-import/index.js')).createTwitterImportRoutes),
  everybody(async () => (await import('../routes/usage.js')).createUsageRoutes),
  everybody(async () => (await import('../routes/external-journal.js')).createExternalJournalRoutes),
  everybody(async () => (await import('../routes/journal.js')).createJournalRoutes),
  outside(async () => (await import('../routes/wfp/index.js')).createWfpRoutes),
  user(async () => (await import('../routes/claude-code-import/index.js')).createClaudeCodeImportRoutes),
  user(async () => (await import('../routes/cursor-import/index.js')).createCursorImportRoutes),
  everybody(async () => (await import('../routes/change-registry.js')).createChangeRegistryRoutes),
  user(async () => (await import('../routes/distillation.js')).createDistillationRoutes),
  everybody(async () => (await import('../routes/memory-md.js')).createMemoryMdRoutes),
  everybody(async () => (await import('../routes/image-generation.js')).createImageGenRoutes),
  user(async () => (await import('../routes/glimmerwork.js')).createGlimmerworkRoutes),
  user(async () => (await import('../routes/preview.js')).createPreviewRoutes, '/'),
  user(async () => (await import('../routes/ikigai/index.js')).createIkigaiRoutes),
  everybody(async () => (await import('../routes/health/index.js')).createHealthRoutes),
  user(async () => (await import('../routes/notifications.js')).createNotificationRoutes),
  user(async () => (await import('../routes/consent.js')).createConsentRoutes),
] as const;

type Line = (typeof ROUTES)[number];

export type Stage = Extract<Line, string>;

/** What the route modules ask for. An error here names a member that one of them asks for and nobody supplies. */
export type MembersForRoutes = Pick<
  RouteContext,
  AskedMembers<Awaited<ReturnType<Exclude<Line, Stage>['load']>>>
>;
