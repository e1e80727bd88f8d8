import { readStored, readStoredNumber, STORAGE_KEYS } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import { countOf } from '#lib/words/count-of.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { DERIVED_EDGE_COLOUR } from '../../graph/node-themes.js';
import { createChainEdge } from '../../results/chain-edge.js';
import { collectConnectedNodes } from '../connected-nodes.js';
import { sortByConversation } from '../order-turns.js';
import { estimateContextTokens, estimateNodeTokens } from './context-estimate.js';
import { requestMemo } from './memo-request.js';
import { planMemo } from './memo-threshold.js';
import { setBypassed } from './memo-turns.js';

const FEWEST_NODES = 4;
const SHORTEST_MEMO = 50;
const USUAL_KEPT_TURNS = 5;
/** Of the threshold: what the turns that stay live may take. */
const KEPT_SHARE = 0.2;

/** A message to several models at once starts several submissions from one node: they share one memo. */
const runs = new Map<string, Promise<boolean>>();

/**
 * Replaces the older part of a long conversation by a memo, if the user wants that. `inputNode` is the node as it was
 * before the message was put on it. True when it did; it never fails.
 */
export function runAutoMemo(canvas: CanvasOps, inputNode: CanvasNode, message: string): Promise<boolean> {
  const key = `${canvas.graphId}/${inputNode.id}`;
  const running = runs.get(key);
  if (running) return running;
  const run = condense(canvas, inputNode, message)
    .catch((error) => {
      showToast(`Auto-memo failed — ${errorMessage(error)}. Continuing with full history.`, 5000);
      return false;
    })
    .finally(() => runs.delete(key));
  runs.set(key, run);
  return run;
}

async function condense(canvas: CanvasOps, inputNode: CanvasNode, message: string): Promise<boolean> {
  if (readStored(STORAGE_KEYS.autoMemo) !== 'true') {
    console.debug('[auto-memo] skipped: not enabled (toggle in TopBar)');
    return false;
  }
  const { threshold, staysHere } = await planMemo(inputNode);
  const nodes = canvas.getNodes().map((node) => (node.id === inputNode.id ? inputNode : node));
  const connected = collectConnectedNodes({ ...canvas, getNodes: () => nodes }, inputNode.id);
  const connectedIds = connected.map(({ id }) => id);
  const { totalTokens } = estimateContextTokens(connectedIds, connected, message);
  if (totalTokens < threshold) return false;

  const ownPictures = findOwnPictures(canvas, inputNode.id);
  const eligible = connected.filter(
    ({ id, type, data }) =>
      id !== inputNode.id && !data.bypassed && canCondense(type) && !ownPictures.has(id),
  );
  const kept = chooseKept(eligible, threshold);
  const condensed = eligible.slice(kept.length);
  if (condensed.length < FEWEST_NODES) return false;

  const keeping = kept.length > 0 ? ` (keeping ${kept.length} recent live)` : '';
  showToast(`Condensing ${condensed.length} upstream nodes into memo${keeping}...`, 3000);
  const memo = await requestMemo(sortByConversation(condensed, canvas.getEdges()), { staysHere });
  if (memo.length < SHORTEST_MEMO) {
    showToast('Auto-memo failed. Continuing with full history.', 5000, 'error');
    return false;
  }
  if (!canvas.getNode(inputNode.id)) return false;
  addMemo(canvas, { inputNode, memo, condensed, kept, connectedIds });
  const size = Math.ceil(totalTokens / 1000);
  const live = kept.length > 0 ? `; kept ${kept.length} recent live` : '';
  showToast(`Condensed ${countOf(condensed.length, 'node')} (~${size}k tokens) into memo${live}`, 4000);
  return true;
}

/** Pictures that go along with the new message. The walk meets them last, as if they were the oldest. */
function findOwnPictures(canvas: CanvasOps, inputNodeId: string): ReadonlySet<string> {
  const neighbours = canvas
    .getEdges()
    .filter(({ source, target }) => source === inputNodeId || target === inputNodeId)
    .flatMap(({ source, target }) => [source, target]);
  return new Set(neighbours.filter((id) => canvas.getNode(id)?.type === 'imageContext'));
}

function canCondense(type = ''): boolean {
  return /(Input|Response)$|^(toolCall|toolCallGroup|imageContext)$/.test(type);
}

/** The newest turns stay as they are: as many as the user wants and the budget allows, but at least one. */
function chooseKept(newestFirst: CanvasNode[], threshold: number): CanvasNode[] {
  const most = readStoredNumber(STORAGE_KEYS.autoMemoKeptTurns) ?? USUAL_KEPT_TURNS;
  const budget = Math.floor(threshold * KEPT_SHARE);
  let tokens = 0;
  const end = newestFirst.findIndex((node, index) => {
    tokens += estimateNodeTokens(node);
    return index >= most || (index > 0 && tokens > budget);
  });
  return end < 0 ? newestFirst : newestFirst.slice(0, end);
}

type Memo = {
  inputNode: CanvasNode;
  memo: string;
  condensed: CanvasNode[];
  kept: CanvasNode[];
  connectedIds: string[];
};

function addMemo(canvas: CanvasOps, { inputNode, memo, condensed, kept, connectedIds }: Memo): void {
  const { x, y } = canvas.getNode(inputNode.id)?.position ?? inputNode.position;
  const condensedIds = new Set(condensed.map(({ id }) => id));
  const size = { width: 520, height: 400 };
  const memoNode: CanvasNode = {
    id: `memo_${inputNode.id}_${randomId(4)}`,
    type: 'memo',
    // The last answer mostly stands there, and stays live.
    position: { x: x - 600, y: canvas.findFreeY(x - 600, y, size.width, size.height, 40) },
    style: { width: size.width },
    data: {
      label: `Auto-Memo (${condensed.length} nodes)`,
      content: memo,
      source: 'auto-memo',
      timestamp: new Date().toISOString(),
      replacesNodes: [...condensedIds],
      keptRecentNodes: kept.map(({ id }) => id),
    },
  };
  // Context that stays live leads to the memo as it led to the turns.
  const anchorId = connectedIds.find((id) => {
    const node = canvas.getNode(id);
    return node && id !== inputNode.id && !node.data.bypassed && !canCondense(node.type);
  });
  canvas.setNodes((nodes) => [
    ...nodes.map((node) => (condensedIds.has(node.id) ? setBypassed(node, true) : node)),
    memoNode,
  ]);
  canvas.setEdges((edges) => [
    ...edges,
    ...(anchorId ? [createChainEdge(anchorId, memoNode.id, DERIVED_EDGE_COLOUR)] : []),
    createChainEdge(memoNode.id, inputNode.id, DERIVED_EDGE_COLOUR),
  ]);
}
