import { sendJson } from '#lib/server/api.js';
import { actorOf } from '#shared/graph/message-author.js';
import { SENT_ON_TAG, TURN_TAG } from '#shared/memory/turn-tag.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import type { StreamProvider } from './stream-providers.js';
import type { Turn } from './turn.js';

type Said = Pick<Turn, 'id' | 'message' | 'author' | 'sentFrom'> & { answer: string };

// The transcript is a second record beside graph and memories: without it a conversation still goes on.

/** Has the server write down what the graph held before, if it never did. */
export async function ensureTranscript({ projectId, graphId }: CanvasOps): Promise<void> {
  await sendJson('POST', '/api/transcripts/ensure-from-graph', { projectId, graphId }).catch(() => {});
}

/** Answers by which private things the answer is private, too. */
export async function appendTranscript(
  { projectId, graphId }: CanvasOps,
  { transcript }: Pick<StreamProvider, 'transcript'>,
  { id, message, author, sentFrom, answer }: Said,
): Promise<string[]> {
  const timestamp = new Date().toISOString();
  const actor = actorOf(author);
  const turnTag = TURN_TAG + id;
  const askedTags = [
    ...(actor ? [`actor:${actor}`] : []),
    turnTag,
    ...(sentFrom ? [SENT_ON_TAG + sentFrom] : []),
  ];
  const lines = [
    { timestamp, speaker: 'user', text: message, extraTags: askedTags },
    { timestamp, speaker: 'assistant', ...transcript, text: answer, extraTags: [turnTag] },
  ].filter(({ text }) => text);
  if (lines.length === 0) return [];
  const path = '/api/transcripts/append';
  const appended = await sendJson('POST', path, { projectId, graphId, lines }).catch(() => null);
  return listOf(recordOf(appended).madeFrom).map(String);
}
