import { isRecord, type JsonRecord } from '../../../src/shared/records.js';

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
]);

/** Nodes that users make themselves have fields of their own, so all that is not known to be passing is kept. */
export function stripNodeData(data: unknown): JsonRecord {
  if (!isRecord(data)) return {};
  return Object.fromEntries(Object.entries(data).filter(([field]) => !STRIP_FIELDS.has(field)));
}
