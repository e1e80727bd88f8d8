import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { Settings } from '../../../settings/settings.js';
import type { NeedsYes } from '../consent/ask-first.js';

/** What the tools take of the server. */
export type ToolServices = Pick<
  RouteContext,
  | 'debugLog'
  | 'memoryManager'
  | 'projectIndexUtils'
  | 'resolvedPaths'
  | 'getKeystoneBaseDir'
  | 'getProfileDir'
  | 'proposeKeystone'
  | 'embeddedGetDocumentsIndexForAPI'
  | 'embeddedSearchDocuments'
  | 'help'
  | 'interests'
  | 'ideaStore'
  | 'news'
  | 'todoStore'
  | 'twitterTrends'
  | 'writeText'
  | 'getAllAvailableTools'
  | 'usageLog'
  | 'notebookManager'
  | 'activeProfileId'
  | 'recordChange'
> & {
  settingsManager: Pick<Settings, 'getSettings'>;
};

/** The services, and where the call comes from. */
export type ToolCall = ToolServices & {
  /** As the model wrote it. */
  toolName: string;
  /** The project of the conversation. */
  currentProjectId?: string;
  /** The canvas of the conversation. */
  conversationId?: string;
  /** What the user wrote that this turn answers; missing when somebody else wrote it. */
  userMessage?: string;
  /** What the user has taken out of the conversation, as the canvas sends it. */
  bypassedNodes?: unknown;
};

/** What decides, beside the user's data, which tools can do something in a request. */
export type ToolSituation = Pick<ToolCall, 'currentProjectId' | 'bypassedNodes'>;

/** For a record that a model writes in a conversation: it is as private as what it repeats, and as the project at hand. */
export async function findOrigins(
  { memoryManager, currentProjectId: projectId, userMessage = '' }: ToolCall,
  text: string,
): Promise<string[]> {
  const turn = { question: userMessage, answer: text, place: { projectId } };
  return (await memoryManager.findRepetition(turn)).madeFrom;
}

export type BuiltInTool = {
  name: string;
  /** Other names under which it runs, but is not offered. */
  aliases?: readonly string[];
  description: string;
  parameters: JsonRecord;
  /**
   * False while a call could only fail or find nothing: the tool is not offered then. Every request asks this first, so it
   * has to be quick. A tool without it is always offered.
   */
  hasWork?(situation: ToolServices & ToolSituation): boolean | Promise<boolean>;
  needsYes: NeedsYes<ToolCall>;
  /**
   * Where the texts in an answer come from, as far as neither the user nor the application wrote them. Without it, every
   * answer counts as from outside.
   */
  findSources?(result: unknown): string[];
  /** What it reads, in words for the user, where a call names nothing. */
  source?: string;
  /** Whatever it throws, the model is told. */
  run(args: JsonRecord, call: ToolCall): unknown;
};
