import { readAuthor, USER } from '#shared/graph/message-author.js';
import { CHAT_INPUT_TYPES } from '#shared/graph/node-families.js';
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
  'isWaiting',
  // All profiles share the templates: what tools and models have told one of them, and who its user is, stays out.
  'movedCode',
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

/** What somebody has typed for themselves, which is nothing for the others who use this computer. */
const OWN_TEXTS: ReadonlySet<string> = new Set(['inputText', 'prompt']);

/** Nodes that users make themselves have fields of their own, so all that is not known to be passing is kept. */
export function stripNodeData(type: string, data: unknown): JsonRecord {
  if (!isRecord(data)) return {};
  const kept = Object.entries(data).filter(([field]) => !STRIP_FIELDS.has(field) && !OWN_TEXTS.has(field));
  return { ...Object.fromEntries(kept), ...findFirstStatus(type, data) };
}

/** The fields of a node that only its writer gets back. */
export function pickOwnTexts(type: string, data: unknown): JsonRecord {
  if (!isRecord(data)) return {};
  const texts = Object.entries(data).filter(([field]) => OWN_TEXTS.has(field));
  return { ...Object.fromEntries(texts), ...(isUsersNote(type, data) && { content: data.content }) };
}

/** What the user wrote down themselves belongs to how the canvas is built. */
function isUsersNote(type: string, data: JsonRecord): boolean {
  const isGiven = Boolean(data.inputSource) && data.inputText === data.content;
  return type === 'textContextBlock' && readAuthor({ data }) === USER && !isGiven && !data.madeFrom;
}

/** What was decided, done or sent on this canvas begins anew on the next. */
function findFirstStatus(type: string, { status }: JsonRecord): JsonRecord {
  if (!status) return {};
  if (type === 'decisionPoint' || type === 'handoff') return { status: 'pending' };
  return CHAT_INPUT_TYPES.has(type) ? { status: undefined } : {};
}
