import type { JsonRecord } from '../../src/shared/records.js';
import type { ProjectIndex } from '../server/project-index.js';
import type { RouteContext } from '../server/route-context.js';
import type { ResolvedPaths } from '../server/service-types.js';
import type { Settings } from '../settings/settings.js';
import type { Clock } from '../utils/clock/clock.js';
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
> & {
  settingsManager: Pick<Settings, 'getSettings'>;
  projectIndexUtils: Pick<ProjectIndex, 'loadProjectsIndex' | 'getProjectById'>;
  usageLog: Pick<UsageLog, 'recordUsage'>;
  keystoneIndexUtils?: KeystoneReader;
  todoStore?: TodoReader;
  localInference?: LocalGenerator;
  tryRoutedLocal?: TryRoutedLocal;
  providers?: ProviderClients;
  clock?: Clock;
};

/** The same, with what stands in for members that were not given. */
export type MemoryServices = MemoryPipelineContext & { providers: ProviderClients; clock: Clock };

export type KeystoneReader = {
  readIndex(baseDir: string): Promise<{ approved?: JsonRecord[] }>;
  /** A copy in which older records have the fields of newer ones. */
  hydrateDefaults(keystone: JsonRecord): Keystone;
};

export type Keystone = {
  content: string;
  category?: string;
  status: string;
  /** Only in records from the time when projects had keystones of their own. */
  projectId?: string | null;
  /** From 0 to 1, like `activation`. */
  confidence: number;
  activation: number;
  lastConfirmedAt: string;
};

export type TodoReader = {
  getProfileRoot(profileId: undefined, resolvedPaths: ResolvedPaths): string | null;
  /** Newest first. */
  listTodos(
    profileRoot: string,
    filter: { status: 'open'; limit: number },
  ): { todos: { id: string; text: string; notes: string | null }[] };
};

export type LocalGenerator = {
  /** Answers null when no model is loaded. */
  simpleGenerate(prompt: string, maxTokens: number): Promise<string | null>;
};
