import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { endGrowing, type RoundtableResult } from '#shared/graph/roundtable-run.js';
import { isRecord, type JsonRecord, listOf } from '#shared/values/unknown-values.js';
import { countCalls } from '../history/group-tool-turns.js';

/** How the reasons begin that stand on the nodes. */
type Cause = 'Kestrelbay closed' | 'Deleted' | 'Copied';

/**
 * The application may have ended in the middle of an answer, or the user has deleted or copied a part of it. Nobody goes on
 * with that turn, so its nodes must not wait for ever: the message can be sent again, and what had arrived by then stays.
 */
export function endInterruptedTurn(node: CanvasNode, cause: Cause): CanvasNode {
  return { ...node, data: { ...node.data, ...findEnd(node, cause) } };
}

/** Whether the node belongs to a message that is being answered. */
export function isUnderWay({ data }: CanvasNode): boolean {
  return data.interactionState === 'processing' || data.streamStatus === 'streaming';
}

function findEnd({ type, data }: CanvasNode, cause: Cause): NodeData {
  const reason = `${cause} before this answer was complete.`;
  const { interactionState, streamStatus, synthesisProcess, toolCalls, streamActive, status } = data;
  if (interactionState === 'processing') {
    return {
      interactionState: 'ready',
      label: 'Interrupted - Try Again',
      error: reason,
      cancelHandleId: undefined,
      // The server has stopped it as well: nothing more will come.
      ...(cause === 'Deleted' && { openTurns: undefined }),
    };
  }
  if (streamStatus === 'streaming' || streamStatus === 'pending') {
    return { streamStatus: 'error', error: reason };
  }
  if (isRecord(synthesisProcess) && (synthesisProcess.stage ?? 'complete') !== 'complete') {
    return {
      roundtableResults: endGrowing(listOf(data.roundtableResults) as RoundtableResult[], reason),
      synthesisProcess: { stage: 'complete', progress: 100 },
      error: reason,
    };
  }
  if (Array.isArray(toolCalls) && streamActive) {
    const calls = toolCalls.filter(isRecord).map((call) => ({ ...call, ...findCallEnd(call, cause) }));
    return { toolCalls: calls, ...countCalls(calls), streamActive: false };
  }
  // A model was to describe the image, which is as it was.
  if (type === 'imageContext' && status === 'loading') return { status: 'attached' };
  if (status === 'generating') return { status: 'error', errorMessage: `${cause} before this was finished.` };
  return findCallEnd(data, cause);
}

/** Whether the tool did its work is not known. Other nodes wait for the user under the same status. */
function findCallEnd({ toolName, status }: JsonRecord, cause: Cause): NodeData {
  if (!toolName || status !== 'pending') return {};
  return { status: 'unknown', toolResult: `(${cause} before the result arrived)` };
}
