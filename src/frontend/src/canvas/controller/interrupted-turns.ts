import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { countCalls } from '../history/group-tool-turns.js';

const REASON = 'Kestrelbay closed before this answer was complete.';
const UNFINISHED_WORK = 'Kestrelbay closed before this was finished.';

/**
 * The application may have ended in the middle of an answer. Nobody goes on with that turn, so its nodes must not wait
 * for ever: the message can be sent again, and what had arrived by then stays.
 */
export function endInterruptedTurn(node: CanvasNode): CanvasNode {
  return { ...node, data: { ...node.data, ...findEnd(node) } };
}

function findEnd({ type, data }: CanvasNode): NodeData {
  const { interactionState, streamStatus, synthesisProcess, toolCalls, streamActive, status } = data;
  if (interactionState === 'processing') {
    return {
      interactionState: 'ready',
      label: 'Interrupted - Try Again',
      error: REASON,
      cancelHandleId: undefined,
    };
  }
  if (streamStatus === 'streaming' || streamStatus === 'pending') {
    return { streamStatus: 'error', error: REASON };
  }
  if (isRecord(synthesisProcess) && (synthesisProcess.stage ?? 'complete') !== 'complete') {
    return { synthesisProcess: { stage: 'complete', progress: 100 }, error: REASON };
  }
  if (Array.isArray(toolCalls) && streamActive) {
    const calls = toolCalls.filter(isRecord).map((call) => ({ ...call, ...findCallEnd(call) }));
    return { toolCalls: calls, ...countCalls(calls), streamActive: false };
  }
  // A model was to describe the image, which is as it was.
  if (type === 'imageContext' && status === 'loading') return { status: 'attached' };
  if (status === 'generating') return { status: 'error', errorMessage: UNFINISHED_WORK };
  return findCallEnd(data);
}

/** Whether the tool did its work is not known. Other nodes wait for the user under the same status. */
function findCallEnd({ toolName, status }: JsonRecord): NodeData {
  if (!toolName || status !== 'pending') return {};
  return { status: 'unknown', toolResult: '(Kestrelbay closed before the result arrived)' };
}
