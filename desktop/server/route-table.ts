import type { Router } from 'express';
import type { JobHelpers } from '../utils/jobs/registry/job-helpers.js';
import type { AskedMembers, RouteContext } from './route-context.js';
import type { RouterAudience } from './router-audience.js';

/** The router of the background jobs brings along how other features register theirs. */
export type MountedRouter = Router & { jobHelpers?: JobHelpers };

export type RouteFactory = (context: RouteContext) => MountedRouter;

/**
 * Every route module with its factory, by who may ask it. A new one stands under `user` until everything that it answers
 * comes from stores that tell programs outside only what is shared. Requests are offered to the routers by ascending
 * number.
 */
export const ROUTES = {
  /** Programs outside are refused. */
  user: {
    1: async () => (await import('../routes/settings/index.js')).createSettingsRoutes,
    2: async () => (await import('../routes/lumora-identity/index.js')).createLumoraIdentityRoutes,
    7: async () => (await import('../routes/interests/index.js')).createInterestsRoutes,
    8: async () => (await import('../routes/news/index.js')).createNewsRoutes,
    9: async () => (await import('../routes/twitter-trends/index.js')).createTwitterTrendsRoutes,
    12: async () => (await import('../routes/lumora-global/index.js')).createLumoraGlobalRoutes,
    13: async () => (await import('../routes/roundtable/index.js')).createRoundtableRoutes,
    17: async () => (await import('../routes/mcp-servers/index.js')).createMcpManagementRoutes,
    18: async () => (await import('../routes/custom-nodes/index.js')).createCustomNodeRoutes,
    19: async () => (await import('../routes/custom-node-execute.js')).createCustomNodeExecuteRoutes,
    21: async () => (await import('../routes/filesystem/index.js')).createFilesystemRoutes,
    22: async () => (await import('../routes/media-library.js')).createMediaLibraryRoutes,
    23: async () => (await import('../routes/book-club.js')).createBookclubRoutes,
    24: async () => (await import('../routes/data-management.js')).createDataManagementRoutes,
    25: async () => (await import('../routes/templates.js')).createTemplateRoutes,
    26: async () => (await import('../routes/sync/index.js')).createSyncRoutes,
    27: async () => (await import('../routes/jobs/index.js')).createJobRoutes,
    30: async () => (await import('../routes/keystone-miner/index.js')).createKeystoneMinerRoutes,
    31: async () => (await import('../routes/idea-miners/index.js')).createIdeaMinerRoutes,
    32: async () => (await import('../routes/proposal-miner.js')).createProposalMinerRoutes,
    34: async () => (await import('../routes/daily-insight/index.js')).createDailyInsightRoutes,
    35: async () => (await import('../routes/claude-code-export.js')).createExportClaudeCodeRoutes,
    44: async () => (await import('../routes/scheduled-tasks/index.js')).createScheduledTasksRoutes,
    45: async () => (await import('../routes/tweet-drafts/index.js')).createTweetDraftsRoutes,
    46: async () => (await import('../routes/writing/index.js')).createContentWritingRoutes,
    47: async () => (await import('../routes/bio-generation/index.js')).createBioRoutes,
    48: async () => (await import('../routes/twitter-import/index.js')).createTwitterImportRoutes,
    53: async () => (await import('../routes/claude-code-import/index.js')).createClaudeCodeImportRoutes,
    54: async () => (await import('../routes/cursor-import/index.js')).createCursorImportRoutes,
    56: async () => (await import('../routes/distillation.js')).createDistillationRoutes,
    59: async () => (await import('../routes/glimmerwork.js')).createGlimmerworkRoutes,
    60: async () => (await import('../routes/preview.js')).createPreviewRoutes,
    61: async () => (await import('../routes/ikigai/index.js')).createIkigaiRoutes,
    63: async () => (await import('../routes/notifications.js')).createNotificationRoutes,
    64: async () => (await import('../routes/consent.js')).createConsentRoutes,
  },
  /** Programs outside may ask as well, and are told what the user shares. */
  everybody: {
    3: async () => (await import('../routes/todos/index.js')).createTodoRoutes,
    4: async () => (await import('../routes/ideas/index.js')).createIdeaRoutes,
    5: async () => (await import('../routes/local-models/index.js')).createLocalModelRoutes,
    6: async () => (await import('../routes/keystones/index.js')).createKeystoneRoutes,
    11: async () => (await import('../routes/chat/index.js')).createChatRoutes,
    14: async () => (await import('../routes/projects/index.js')).createProjectRoutes,
    15: async () => (await import('../routes/notebook/index.js')).createNotebookRoutes,
    16: async () => (await import('../routes/memory/index.js')).createMemoryRoutes,
    20: async () => (await import('../routes/profile/index.js')).createProfileRoutes,
    28: async () => (await import('../routes/import-ingestion/index.js')).createImportIngestionRoutes,
    29: async () => (await import('../routes/command-channel.js')).createCommandChannelRoutes,
    33: async () => (await import('../routes/timeline/index.js')).createTimelineRoutes,
    37: async () => (await import('../routes/scratchpad.js')).createScratchpadRoutes,
    39: async () => (await import('../routes/decisions.js')).createDecisionRoutes,
    40: async () => (await import('../routes/collaboration.js')).createCollaborationRoutes,
    41: async () => (await import('../routes/async-query.js')).createAsyncQueryRoutes,
    42: async () => (await import('../routes/agent-activity/index.js')).createAgentActivityRoutes,
    43: async () => (await import('../routes/help/index.js')).createHelpRoutes,
    49: async () => (await import('../routes/usage.js')).createUsageRoutes,
    50: async () => (await import('../routes/external-journal.js')).createExternalJournalRoutes,
    51: async () => (await import('../routes/journal.js')).createJournalRoutes,
    55: async () => (await import('../routes/change-registry.js')).createChangeRegistryRoutes,
    57: async () => (await import('../routes/memory-md.js')).createMemoryMdRoutes,
    58: async () => (await import('../routes/image-generation.js')).createImageGenRoutes,
    62: async () => (await import('../routes/health/index.js')).createHealthRoutes,
  },
  /** What these answer is read by programs outside, whoever asks for it. */
  outside: {
    36: async () => (await import('../routes/session-brief.js')).createSessionBriefRoutes,
    38: async () => (await import('../routes/context-surface-v2.js')).createContextSurfaceV2Routes,
    52: async () => (await import('../routes/wfp/index.js')).createWfpRoutes,
  },
  // 10 is the router of the memory pipeline, which `compose.ts` mounts.
} satisfies Record<RouterAudience, Record<number, () => Promise<RouteFactory>>>;

/** Of the routers that are not mounted at `/api`. */
export const MOUNT_POINTS: Partial<Record<number, string>> = { 60: '/' };

/** What the route modules ask for. An error here names a member that one of them asks for and nobody supplies. */
export type MembersForRoutes = Pick<
  RouteContext,
  AskedMembers<Awaited<ReturnType<LoadersFor<'user'> | LoadersFor<'everybody'> | LoadersFor<'outside'>>>>
>;

type LoadersFor<Name extends RouterAudience> = (typeof ROUTES)[Name][keyof (typeof ROUTES)[Name]];
