import { endGrowingText, showGrowingText } from '#lib/markdown/growing-texts.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import {
  endGrowing,
  type RoundtableEvent,
  type RoundtableResult,
  type RoundtableSpeaker,
  STOPPED,
} from '#shared/graph/roundtable-run.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import { randomId } from '#shared/values/random-id.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { keepAway } from '../../controller/deleted-parts.js';
import { placeBelow } from '../../layout/place-in-talk.js';
import { nameGrowingText } from '../../nodes/roundtable/response/roundtable-data.js';
import { createChainEdge } from '../../results/chain-edge.js';

const SIZE = { width: TALK_WIDTH, height: 400 };
const OVER = { stage: 'complete', progress: 100 };

/** So often the graph gets what has come of the texts, for other windows and for a run that breaks off. */
const KEEP_EVERY_MS = 2500;

/** The node that gathers what all participants say, and then the synthesis. `id` is that of a run that a window has left. */
export function createResponseNode(
  canvas: CanvasOps,
  inputNode: CanvasNode,
  id = `turn_${inputNode.id}_s_${randomId(4)}`,
) {
  /** What has come of the texts that are being written. */
  const growing = new Map<RoundtableSpeaker, string>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function add(): void {
    const data = {
      label: 'Orchestrator:',
      content: '',
      roundtableResults: [],
      synthesisProcess: { stage: 'gathering', progress: 0 },
      timestamp: new Date().toISOString(),
      cancelHandleId: id,
    };
    // Of a run that was left or lost, all comes once more.
    endTexts();
    if (canvas.getNode(id)) {
      canvas.updateNodeData(id, { ...data, error: undefined, canceled: undefined });
      return;
    }
    const node = { id, type: 'enhancedLumoraResponse', style: { width: SIZE.width }, data };
    if (keepAway(canvas, inputNode, node)) return;
    const position = placeBelow(canvas, canvas.getNode(inputNode.id) ?? inputNode, SIZE);
    canvas.setNodes((nodes) => [...nodes, { ...node, position }]);
    canvas.setEdges((edges) => [...edges, createChainEdge(inputNode.id, id, '#ff8c00')]);
    bringIntoSight();
  }

  function bringIntoSight(): void {
    canvas.followNode(id, 'roundtable');
  }

  function listResults(): RoundtableResult[] {
    return listOf(canvas.getEvenDeleted(id)?.data.roundtableResults) as RoundtableResult[];
  }

  function show(event: RoundtableEvent): void {
    switch (event.type) {
      case 'start':
        canvas.updateNodeData(id, {
          synthesisProcess: { stage: 'gathering', progress: 5 },
          streamModels: event.models,
        });
        break;
      case 'text-piece':
        write(event.speaker, event.text);
        break;
      case 'model':
        endText(event.result.provider as RoundtableSpeaker);
        canvas.updateNodeData(id, {
          roundtableResults: withResult(listResults(), event.result),
          synthesisProcess: { stage: 'analyzing', progress: 50 },
        });
        break;
      case 'done':
        endTexts();
        canvas.updateNodeData(id, {
          content: event.response ?? '',
          synthesisError: event.synthesisError,
          roundtableResults: event.roundtableResults ?? listResults(),
          synthesisToolCalls: event.synthesisToolCalls ?? [],
          costBreakdown: event.costBreakdown,
          runId: event.runId,
          synthesisProcess: OVER,
          ...(event.stopped && { canceled: true }),
        });
        // The node has grown with every answer, and the synthesis stands at its end.
        bringIntoSight();
        break;
    }
  }

  function write(speaker: RoundtableSpeaker, words: string): void {
    const isNew = !growing.has(speaker);
    const text = (growing.get(speaker) ?? '') + words;
    growing.set(speaker, text);
    if (isNew) keepTexts();
    else showGrowingText(nameGrowingText(id, speaker), text, keepTexts);
    timer ??= setTimeout(() => {
      timer = undefined;
      keepTexts();
    }, KEEP_EVERY_MS);
  }

  function keepTexts(): void {
    if (growing.size > 0) canvas.updateNodeData(id, readTexts());
  }

  function readTexts(): NodeData {
    let results = listResults();
    for (const [speaker, text] of growing) {
      if (speaker !== 'synthesis')
        results = withResult(results, { provider: speaker, text, isGrowing: true });
    }
    const synthesis = growing.get('synthesis');
    return {
      roundtableResults: results,
      ...(synthesis !== undefined && {
        content: synthesis,
        synthesisProcess: { stage: 'synthesizing', progress: 80 },
      }),
    };
  }

  function endText(speaker: RoundtableSpeaker): void {
    growing.delete(speaker);
    endGrowingText(nameGrowingText(id, speaker));
  }

  function endTexts(): void {
    clearTimeout(timer);
    timer = undefined;
    for (const speaker of growing.keys()) endText(speaker);
  }

  /** Keeps what has arrived until then, and half a text with the reason why there is no more of it. */
  function end(reason: string, fields: NodeData): void {
    const { roundtableResults, ...texts } = readTexts();
    const results = endGrowing(roundtableResults as RoundtableResult[], reason);
    endTexts();
    canvas.updateNodeData(id, { ...texts, roundtableResults: results, synthesisProcess: OVER, ...fields });
  }

  return {
    id,
    add,
    show,
    fail: (error: string) => end(error, { error }),
    cancel: () => end(STOPPED, { canceled: true }),
  };
}

/** What a model writes now is replaced; its earlier answers stay. */
function withResult(results: RoundtableResult[], result: RoundtableResult): RoundtableResult[] {
  const index = results.findIndex(({ provider, isGrowing }) => isGrowing && provider === result.provider);
  return index < 0 ? [...results, result] : results.with(index, result);
}
