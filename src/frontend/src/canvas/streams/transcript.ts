import { sendJson } from '#lib/server/api.js';
import { actorOf } from '#shared/graph/message-author.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import type { StreamProvider } from './stream-providers.js';

// The transcript is a second record beside graph and memories: without it a conversation still goes on.

/** Has the server write down what the graph held before, if it never did. */
export async function ensureTranscript({ projectId, graphId }: CanvasOps): Promise<void> {
  await sendJson('POST', '/api/transcripts/ensure-from-graph', { projectId, graphId }).catch(() => {});
}

/** Answers by which private things the answer is private, too. */
export async function appendTranscript(
  { projectId, graphId }: CanvasOps,
  { transcript }: Pick<StreamProvider, 'transcript'>,
  { message, author, answer }: { message: string; author: string; answer: string },
): Promise<string[]> {
  const timestamp = new Date().toISOString();
  const actor = actorOf(author);
  const lines = [
    { timestamp, speaker: 'user', text: message, ...(actor && { extraTags: [`actor:${actor}`] }) },
    { timestamp, speaker: 'assistant', ...transcript, text: answer },
  ].filter(({ text }) => text);
  if (lines.length === 0) return [];
  const path = '/api/transcripts/append';
  const appended = await sendJson('POST', path, { projectId, graphId, lines }).catch(() => null);
  return listOf(recordOf(appended).madeFrom).map(String);
}
