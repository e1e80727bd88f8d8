import { sendJson } from '#lib/server/api.js';
import type { MemoAnswer, MemoRequestBody } from '#shared/memory/memos.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { describeLostHalf, END_MISSING, STOPPED } from '../../../streams/stream-notices.js';
import { gatherConversation } from './gather-conversation.js';
import type { MemoLayout, MemoStyle } from './memo-data.js';

const STYLES: Record<MemoStyle, string> = {
  brief: 'Write an ultra-concise memo of 5-8 bullets in total.',
  standard: 'Write a focused memo of 8-15 bullets, short and scannable.',
  detailed: 'Write a thorough memo of 12-20 bullets, with short sub-bullets where needed.',
};

const LAYOUTS: Record<MemoLayout, string> = {
  bullets: 'Use bullet points with optional sub-bullets where helpful.',
  outline: 'Use an outline with numbered sections and nested sub-points.',
};

const TASK =
  'Summarize the following conversation into a memo of key points. Focus on concrete outcomes, decisions and next steps.';

/** What a model is asked, to sum up the conversation that leads to the node. */
export function askForMemo(
  canvas: CanvasOps,
  nodeId: string,
  { style, layout }: { style: MemoStyle; layout: MemoLayout },
): MemoRequestBody {
  return {
    messages: [
      {
        role: 'system',
        content: `You write succinct, useful memos. ${STYLES[style]} ${LAYOUTS[layout]} Avoid boilerplate and repetition, keep it crisp, and do not include user profile or context metadata.`,
      },
      { role: 'user', content: [TASK, ...gatherConversation(canvas, nodeId)].join('\n\n') },
    ],
    // Not what the node says: in a copied or imported graph it still names the one that it comes from.
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    feature: 'manual-memo',
  };
}

export async function takeMemo(
  canvas: CanvasOps,
  nodeId: string,
  { style, layout }: { style: MemoStyle; layout: MemoLayout },
  { memo, truncated, stopped, problem, model, provider }: MemoAnswer,
): Promise<void> {
  const { graphId, projectId } = canvas;
  const createdAt = new Date().toISOString();
  if (stopped) {
    // A whole memo is worth more than half of another one.
    if (!canvas.getEvenDeleted(nodeId)?.data.content)
      canvas.updateNodeData(nodeId, {
        content: memo,
        notice: problem ?? STOPPED,
        createdAt,
        status: 'ready',
      });
    else if (problem) throw new Error(describeLostHalf(problem, 'memo'));
    return;
  }
  canvas.updateNodeData(nodeId, {
    content: memo,
    notice: truncated && END_MISSING,
    createdAt,
    status: 'ready',
    stylePreset: style,
    layoutMode: layout,
    model,
    provider,
    graphId,
    projectId,
  });
  const line = {
    entryType: 'memo',
    speaker: 'assistant',
    model,
    timestamp: createdAt,
    text: memo,
    extraTags: ['memo', 'type:memo'],
    stylePreset: style,
    memoLayout: layout,
  };
  // The memo itself is safe in the graph.
  await sendJson('POST', '/api/transcripts/append', { projectId, graphId, lines: [line] }).catch(() => {});
}
