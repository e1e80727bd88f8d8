import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { NewMemory } from '#store/records/memory-writer.js';
import type { LoggedWorkspace } from './workspaces.js';

const MIN_TEXT_LENGTH = 10;

/** The memory of a logged turn; nothing for notes of the plug-in, and for what is too short to be worth remembering. */
export function readTurn(
  { content, role, type, modelId, timestamp }: JsonRecord,
  { id, projectId }: LoggedWorkspace,
): NewMemory | undefined {
  const text = (typeof content === 'string' ? content : (JSON.stringify(content) ?? '')).trim();
  if (text.length < MIN_TEXT_LENGTH || type === 'metadata' || role === 'system') return undefined;
  return {
    timestamp: toTimestamp(timestamp),
    type: 'cursor_chat',
    content: text,
    tags: [
      'source:cursor',
      `cursor_workspace:${id}`,
      `speaker:${textOf(role) || 'unknown'}`,
      `model:${textOf(modelId) || 'unknown'}`,
      // The store would add it, and then not know the turn again.
      `project:${projectId}`,
    ],
    projectId,
  };
}

/** Some programs log their times as milliseconds. */
function toTimestamp(timestamp: unknown): string {
  const time = new Date(typeof timestamp === 'number' ? timestamp : textOf(timestamp));
  if (Number.isNaN(time.getTime())) return new Date().toISOString();
  return textOf(timestamp) || time.toISOString();
}
