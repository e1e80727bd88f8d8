import type { Clock } from '../../src/backend/base/clock/clock.js';
import type { ProjectIndex } from '../server/project-index.js';
import type { RouteContext } from '../server/route-context.js';
import type { KeystoneIndex, LocalInference, ResolvedPaths } from '../server/service-types.js';
import type { Settings } from '../settings/settings.js';
import type { ProviderClients } from '../utils/providers/provider-clients.js';
import type { UsageLog } from '../utils/usage-log/usage-log.js';
import type { TryRoutedLocal } from './local-generation.js';

/** What the memory pipeline takes of the server. Without an optional service, the memory that it holds is left out. */
export type MemoryPipelineContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'memoryManager'
  | 'reportDiagnosticsError'
  | 'resolvedPaths'
  | 'getKeystoneBaseDir'
  | 'KESTRELBAY_ROOT'
  | 'activeProfileId'
  | 'logsDir'
  | 'lastPayloadInspection'
  | 'getBuiltInTools'
> & {
  settingsManager: Pick<Settings, 'getSettings'>;
  projectIndexUtils: Pick<ProjectIndex, 'loadProjectsIndex' | 'getProjectById'>;
  usageLog: Pick<UsageLog, 'recordUsage'>;
  keystoneIndexUtils?: Pick<KeystoneIndex, 'readIndex' | 'hydrateDefaults'>;
  todoStore?: TodoReader;
  localInference?: Pick<LocalInference, 'simpleGenerate'>;
  tryRoutedLocal?: TryRoutedLocal;
  providers?: ProviderClients;
  clock?: Clock;
};

/** The same, with what stands in for members that were not given. */
export type MemoryServices = MemoryPipelineContext & { providers: ProviderClients; clock: Clock };

export type TodoReader = {
  getProfileRoot(profileId: undefined, resolvedPaths: ResolvedPaths): string | null;
  /** Newest first. */
  listTodos(
    profileRoot: string,
    filter: { status: 'open'; limit: number },
  ): { todos: { id: string; text: string; notes: string | null }[] };
};
