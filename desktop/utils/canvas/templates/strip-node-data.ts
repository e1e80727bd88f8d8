import { readAuthor, USER } from '#shared/graph/message-author.js';
import { CHAT_INPUT_TYPES } from '#shared/graph/node-families.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

/** What a node gathers while it is used: conversations, results, the state of a run. Its settings stay. */
const STRIP_FIELDS: ReadonlySet<string> = new Set([
  'content',
  'textToDisplay',
  'userMessage',
  'interactionState',
  'chat',
  'cancelHandleId',
  'segments',
  'streamStatus',
  'error',
  'output',
  'exitCode',
  'startedAt',
  'completedAt',
  'selectedOption',
  'customResponse',
  'notes',
  'blockedReason',
  'version',
  'highlightLines',
  'sections',
  'synthesis',
  'sourceNodeIds',
  'summary',
  'decisions',
  'filesChanged',
  'openQuestions',
  'nextSteps',
  'sessionId',
  'generatedAt',
  'generatedBy',
  'imagePreview',
  'uploadedFile',
  'threadId',
  'bypassed',
  'isLocked',
  'timestamp',
  'createdAt',
  'openTurns',
  'turnId',
  'turnIds',
  'sentFrom',
  'failedTurn',
  'branchOf',
  'canceled',
  'isWhole',
  'streamModels',
  'streamActive',
  'synthesisProcess',
  'synthesisError',
  'successCount',
  'errorCount',
  'errorMessage',
  'commissionedAt',
  // What it has cost.
  'costBreakdown',
  'contextMetrics',
  'actualInputTokens',
  'actualOutputTokens',
  'cacheReadTokens',
  'cacheCreationTokens',
  'contextVariant',
  'tokensRecordedAt',
  'isWaiting',
  'heldAnswer',
  // What tools and models have told, and who the user is: on the next canvas, that may be another day's.
  'movedCode',
  'programTexts',
  'notice',
  'logs',
  'toolArgs',
  'toolResult',
  'toolCalls',
  'errorDetails',
  'roundtableResults',
  'synthesisToolCalls',
  'runId',
  'aside',
  'runnerOutput',
  'scriptOutput',
  'iframeResult',
  'contentPreview',
  'csvPreview',
  'itemsInternal',
  'profile',
  'identity',
  'surface',
  'dynamicContext',
  'interactionPrefs',
  'microRendering',
  'workingMemory',
  'conversationSummaries',
  'keyPreferences',
]);

/**
 * What the user who saves a template gets back of a node: its names, texts and settings. Nodes that users make themselves have
 * fields of their own, so all that is not known to be passing is kept.
 */
export function stripNodeData(type: string, data: unknown): JsonRecord {
  if (!isRecord(data)) return {};
  const kept = Object.entries(data).filter(([field]) => !STRIP_FIELDS.has(field));
  return {
    ...Object.fromEntries(kept),
    ...(isUsersNote(type, data) && { content: data.content }),
    ...findRestingStatus(type, data),
  };
}

/** What the user wrote down themselves belongs to how the canvas is built. */
function isUsersNote(type: string, data: JsonRecord) {
  const isGiven = Boolean(data.inputSource) && data.inputText === data.content;
  return findNodeKind(type)?.isNote && readAuthor({ data }) === USER && !isGiven;
}

/** What was decided, done or sent on this canvas begins anew on the next, where nothing is under way. */
function findRestingStatus(type: string, { status, filePath, slug, toolName }: JsonRecord): JsonRecord {
  if (!status) return {};
  const { restingStatus } = findNodeKind(type) ?? {};
  if (restingStatus) return { status: restingStatus };
  if (type === 'imageGen' || type === 'glimmerworkPiece') {
    return { status: filePath || slug ? 'complete' : 'idle' };
  }
  // A model was to describe the image.
  if (type === 'imageContext' && status === 'loading') return { status: 'attached' };
  return CHAT_INPUT_TYPES.has(type) || toolName ? { status: undefined } : {};
}
