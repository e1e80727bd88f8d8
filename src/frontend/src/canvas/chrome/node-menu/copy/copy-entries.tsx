import { Bug, Copy, Hash, ListTree } from 'lucide-react';
import type { ReactNode } from 'react';
import type { MenuEntry } from '#lib/ui/menu-entries.js';
import { copyText } from '#lib/window/copy-text.js';
import { areDevLogsEnabled } from '#lib/window/developer-logs.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { readDraft } from '../../../graph/kept-drafts.js';
import { describeRoundtable } from '../../../history/roundtable-answers.js';
import { composeNodeDebugText } from './debug-text.js';
import { readPlainText } from './plain-text.js';
import { describeCall } from './tool-call-text.js';

/** The texts of a node that the user can take along. A text is put together only once it is wanted. */
export function listCopyEntries(canvas: CanvasOps, node: CanvasNode): MenuEntry[] {
  const { id, type, data } = node;
  const entry = (label: string, icon: ReactNode, compose: (node: CanvasNode) => string) => ({
    label,
    icon,
    onSelect: () => void copyFromNode(canvas, id, compose),
  });

  const calls = type === 'toolCallGroup' ? listOf(data.toolCalls).map(recordOf) : [];
  const texts: MenuEntry[] =
    calls.length > 0
      ? [
          {
            label: 'Copy Text',
            icon: <Copy />,
            entries: [
              entry('Copy All Tool Calls', null, composeNodeDebugText),
              'separator',
              ...calls.map((call, index) =>
                entry(`Tool ${index + 1}: ${textOf(call.toolName) || 'Unknown'}`, null, () =>
                  describeCall(call, index + 1),
                ),
              ),
            ],
          },
        ]
      : [entry('Copy Text', <Copy />, readPlainText)];
  if (calls.length === 0 && areDevLogsEnabled()) {
    texts.push(entry('Copy Text + Debug', <Bug />, composeNodeDebugText));
  }
  if (type === 'enhancedLumoraResponse' && Array.isArray(data.roundtableResults)) {
    texts.push(entry('Copy Details', <ListTree />, ({ data }) => describeDetails(data.roundtableResults)));
  }
  return [...texts, entry('Copy ID', <Hash />, ({ id }) => id)];
}

/** What each model said, without the line that explains it to other models. */
function describeDetails(results: unknown): string {
  return describeRoundtable(results).split('\n').slice(1).join('\n');
}

async function copyFromNode(
  canvas: CanvasOps,
  nodeId: string,
  compose: (node: CanvasNode) => string,
): Promise<void> {
  const node = canvas.getNode(nodeId);
  const draft = readDraft(canvas.graphId, nodeId);
  const shown = node && draft ? { ...node, data: { ...node.data, userMessage: draft } } : node;
  const text = shown && compose(shown);
  if (text && !(await copyText(text))) showToast('Unable to copy to clipboard.', 2500, 'error');
}
