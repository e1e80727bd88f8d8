import { sendJson } from '#lib/server/api.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import type { StreamProvider } from './stream-providers.js';

// The transcript is a second record beside graph and memories: without it a conversation still goes on.

/** Has the server write down what the graph held before, if it never did. */
export async function ensureTranscript({ projectId, graphId }: CanvasOps): Promise<void> {
  await sendJson('POST', '/api/transcripts/ensure-from-graph', { projectId, graphId }).catch(() => {});
}

export async function appendTranscript(
  { projectId, graphId }: CanvasOps,
  { transcript }: Pick<StreamProvider, 'transcript'>,
  { message, answer }: { message: string; answer: string },
): Promise<void> {
  const timestamp = new Date().toISOString();
  const lines = [
    { timestamp, speaker: 'user', text: message },
    { timestamp, speaker: 'assistant', ...transcript, text: answer },
  ].filter(({ text }) => text);
  if (lines.length === 0) return;
  await sendJson('POST', '/api/transcripts/append', { projectId, graphId, lines }).catch(() => {});
}
