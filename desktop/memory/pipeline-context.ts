import type { Clock } from '#base/clock/clock.js';
import type { TodoItem } from '#shared/plans/todos.js';
import type { RouteContext } from '../server/route-context.js';
import type { Settings } from '../settings/settings.js';
import type { ProjectIndexUtils } from '../utils/canvas/projects/project-index-utils.js';
import type { KeystoneIndexUtils } from '../utils/knowledge/keystones/keystone-index.js';
import type { LocalInference } from '../utils/models/local-models/local-inference-types.js';
import type { ResolvedPaths } from '../utils/system/profiles/profile-storage.js';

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
  | 'writeText'
> & {
  settingsManager: Pick<Settings, 'getSettings'>;
  projectIndexUtils: Pick<ProjectIndexUtils, 'loadProjectsIndex' | 'getProjectById'>;
  keystoneIndexUtils?: Pick<KeystoneIndexUtils, 'readIndex' | 'hydrateDefaults'>;
  todoStore?: TodoReader;
  localInference?: Pick<LocalInference, 'simpleGenerate'>;
  clock?: Clock;
};

/** The same, with what stands in for members that were not given. */
export type MemoryServices = MemoryPipelineContext & { clock: Clock };

export type TodoReader = {
  getProfileRoot(profileId: undefined, resolvedPaths: ResolvedPaths): string | null;
  /** Newest first. */
  listTodos(
    profileRoot: string,
    filter: { status: 'open'; limit: number },
  ): { todos: Pick<TodoItem, 'id' | 'text' | 'notes' | 'readFrom'>[] };
};
