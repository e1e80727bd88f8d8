import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/graph/random-id.js';
import type { RoundtableEvent } from '#shared/graph/roundtable-run.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { listIn } from '../../graph/node-fields.js';
import { placeBelow } from '../../layout/place-in-talk.js';
import { createChainEdge } from '../../results/chain-edge.js';

const SIZE = { width: TALK_WIDTH, height: 400 };
const OVER = { stage: 'complete', progress: 100 };

/** The node that gathers what all participants say, and then the synthesis. */
export function createResponseNode(canvas: CanvasOps, inputNode: CanvasNode) {
  const id = `turn_${inputNode.id}_s_${randomId(4)}`;

  function add(): void {
    const position = placeBelow(canvas, canvas.getNode(inputNode.id) ?? inputNode, SIZE);
    const data = {
      label: 'Orchestrator:',
      content: '',
      roundtableResults: [],
      synthesisProcess: { stage: 'gathering', progress: 0 },
      timestamp: new Date().toISOString(),
      cancelHandleId: id,
    };
    const node = {
      id,
      type: 'enhancedLumoraResponse',
      position,
      style: { width: SIZE.width },
      data,
    };
    canvas.setNodes((nodes) => [...nodes, node]);
    canvas.setEdges((edges) => [...edges, createChainEdge(inputNode.id, id, '#ff8c00')]);
    bringIntoSight();
  }

  function bringIntoSight(): void {
    canvas.followNode(id, 'roundtable');
  }

  function show(event: RoundtableEvent): void {
    const results = listIn(canvas.getNode(id)?.data.roundtableResults);
    switch (event.type) {
      case 'start':
        canvas.updateNodeData(id, {
          synthesisProcess: { stage: 'gathering', progress: 5 },
          streamModels: event.models,
        });
        break;
      case 'model':
        canvas.updateNodeData(id, {
          roundtableResults: [...results, event.result],
          synthesisProcess: { stage: 'analyzing', progress: 50 },
        });
        break;
      case 'done':
        canvas.updateNodeData(id, {
          content: event.response ?? '',
          synthesisError: event.synthesisError,
          roundtableResults: event.roundtableResults ?? results,
          synthesisToolCalls: event.synthesisToolCalls ?? [],
          costBreakdown: event.costBreakdown,
          runId: event.runId,
          synthesisProcess: OVER,
        });
        // The node has grown with every answer, and the synthesis stands at its end.
        bringIntoSight();
        break;
    }
  }

  /** Keeps what has arrived until then. */
  function fail(error: string): void {
    canvas.updateNodeData(id, { synthesisProcess: OVER, error });
  }

  function cancel(): void {
    canvas.updateNodeData(id, { synthesisProcess: OVER, canceled: true });
  }

  return { id, add, show, fail, cancel };
}
