import { Eye, EyeOff } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { KEPT } from '#lib/ui/list/sharing-action.js';
import type { MenuEntry } from '#lib/ui/menu-entries.js';
import { showToast } from '#lib/window/toast.js';
import { nameTurn } from '#shared/graph/find-turns.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import type { AnswerSharing } from '#shared/memory/answer-sharing.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';

/** The mark of what no other program ever hears. */
const FOR_USER = 'for-user';
const TOAST_MS = 6000;

/** Lets the user keep an answer from other programs: that it repeats a private fact in other words, no rule sees. */
export function listSharingEntries(canvas: CanvasOps, { id, type = '', data }: CanvasNode): MenuEntry[] {
  if (!CHAT_RESPONSE_TYPES.has(type) || !textOf(data.content).trim()) return [];
  const isKept = listOf(data.madeFrom).includes(FOR_USER);
  return [
    {
      label: isKept ? 'Share with other programs' : 'Keep from other programs',
      icon: isKept ? <Eye /> : <EyeOff />,
      onSelect: () => void share(canvas, id, isKept),
    },
  ];
}

async function share(canvas: CanvasOps, nodeId: string, isShared: boolean): Promise<void> {
  const node = canvas.getNode(nodeId);
  if (!node) return;
  const marks = listOf(node.data.madeFrom).filter((mark) => mark !== FOR_USER);
  const sharing: AnswerSharing = { graphId: canvas.graphId, turnId: nameTurn(node), isShared };
  try {
    await sendJson('POST', '/api/answer-sharing', sharing);
    canvas.updateNodeData(nodeId, { madeFrom: isShared ? marks : [...marks, FOR_USER] });
    if (!isShared) showToast(KEPT, TOAST_MS);
  } catch (error) {
    const failure = explainFailure(error, 'Who may read this answer could not be changed');
    showToast(failure, TOAST_MS, 'error');
  }
}
