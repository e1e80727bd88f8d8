import { createStore } from 'zustand/vanilla';
import { getJson, UNKNOWN_WINDOW } from '#lib/server/api.js';
import { showToast } from '#lib/window/toast.js';
import type { GraphAnswer } from '#shared/graph/graph-answer.js';
import type { CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import { IMAGE_NODE_TYPES } from '#shared/graph/node-families.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import {
  invalidateGraphCache,
  isCopyUnsaved,
  keepUnsavedCopy,
  noteSaved,
  onGraphInvalidated,
  readCopy,
  readCopyText,
} from './graph-cache.js';

type PendingSaves = {
  /** The newest state as JSON, which every request that has yet to start will carry. */
  text: string;
  /** Whether local storage took it, where other windows replace it by what they make of it. */
  hasCopy: boolean;
  /** Planned but not started: later saves join it. */
  planned: Promise<void> | null;
  retry?: ReturnType<typeof setTimeout>;
  failures: number;
};

const LONGEST_RETRY_MS = 60_000;
const GONE =
  'This canvas was deleted in another window, and nothing here is saved any more. Open another project to go on.';
const GONE_SHOWN_MS = 60_000;

type Join = (theirs: SavedGraph) => SavedGraph;

const pending = new Map<string, PendingSaves>();
const joins = new Map<string, Join>();
/** The end of the last request about each graph that was started or planned. */
const queues = new Map<string, Promise<unknown>>();

/** Why the newest state of a graph has not reached the server, by graph id. Nothing for graphs that are saved. */
export const saveProblems = createStore<Readonly<Record<string, string>>>(() => ({}));

onGraphInvalidated((graphId) => {
  clearTimeout(pending.get(graphId)?.retry);
  pending.delete(graphId);
  noteProblem(graphId, null);
});

/**
 * Saves a graph; rejects with words for the user. One request at a time for each graph, and the newest state wins.
 * After a failure the store tries again by itself until the server has the graph.
 */
export function saveGraph(graphId: string, graph: SavedGraph): Promise<void> {
  const saves = pending.get(graphId) ?? { text: '', hasCopy: false, planned: null, failures: 0 };
  takeState(graphId, saves, graph);
  pending.set(graphId, saves);
  return planRequest(graphId, saves);
}

function takeState(graphId: string, saves: PendingSaves, graph: SavedGraph): void {
  graph.nodes = withoutImagePayloads(graph.nodes);
  saves.text = JSON.stringify(graph);
  keepUnsavedCopy(graphId, saves.text);
  saves.hasCopy = isCopyUnsaved(graphId);
}

/**
 * Has `join` called when a save finds that the stored graph was replaced, as by another computer. It takes that one, and
 * returns what is to be saved of both. Ends with the returned function.
 */
export function onGraphReplaced(graphId: string, join: Join): () => void {
  joins.set(graphId, join);
  return () => {
    if (joins.get(graphId) === join) joins.delete(graphId);
  };
}

/** The newest state that this window knows and the server may not have. */
export function unsavedGraph(graphId: string): SavedGraph | null {
  const copy = isCopyUnsaved(graphId) ? readCopy(graphId) : null;
  const waiting = pending.get(graphId);
  return copy ?? (waiting ? JSON.parse(waiting.text) : null);
}

/** Whether the newest state of this window is still on its way to the server. */
export function isBeingSaved(graphId: string): boolean {
  return pending.has(graphId);
}

/** Whether changes would be lost with this page: the server lacks them, and local storage could not take them. */
export function isAnythingOnlyHere(): boolean {
  return [...pending.keys()].some((graphId) => !isCopyUnsaved(graphId));
}

function planRequest(graphId: string, saves: PendingSaves): Promise<void> {
  clearTimeout(saves.retry);
  saves.planned ??= betweenSaves(graphId, () => {
    saves.planned = null;
    return send(graphId, saves);
  });
  return saves.planned;
}

/** For what no save may cross on its way: one that reaches the server after a deletion brings the graph back. */
export function betweenSaves<Result>(graphId: string, request: () => Promise<Result>): Promise<Result> {
  const result = (queues.get(graphId) ?? Promise.resolve()).then(request);
  queues.set(
    graphId,
    result.catch(() => {}),
  );
  return result;
}

/** Resolves once every save that has begun or is planned has reached the server, or failed. */
export async function whenSent(): Promise<void> {
  await Promise.all(queues.values());
}

async function send(graphId: string, saves: PendingSaves): Promise<void> {
  // Deleted or rewritten elsewhere while this request waited.
  if (pending.get(graphId) !== saves) return;
  let text: string;
  try {
    text = await postNewest(graphId, saves);
  } catch (error) {
    if (error instanceof DeletedError) {
      invalidateGraphCache(graphId);
      showToast(GONE, GONE_SHOWN_MS, 'error');
      return;
    }
    console.error(`[graphStore] Network or other error persisting graph ${graphId} to server:`, error);
    if (pending.get(graphId) === saves) {
      noteProblem(graphId, errorMessage(error));
      if (!saves.planned) retryLater(graphId, saves);
    }
    throw error;
  }
  if (pending.get(graphId) !== saves) return;
  noteProblem(graphId, null);
  saves.failures = 0;
  if (saves.planned) return;
  pending.delete(graphId);
  noteSaved(graphId, text);
}

/** Answers what the server has now. */
async function postNewest(graphId: string, saves: PendingSaves): Promise<string> {
  const { text } = saves;
  const join = joins.get(graphId);
  try {
    await postGraph(graphId, text);
    return text;
  } catch (error) {
    if (!(error instanceof ReplacedError) || !join) throw error;
  }
  const { graph } = await getJson<GraphAnswer>(`/api/graph/${encodeURIComponent(graphId)}`);
  // Deleted meanwhile.
  if (pending.get(graphId) !== saves) return text;
  takeState(graphId, saves, join(graph));
  const joined = saves.text;
  await postGraph(graphId, joined);
  return joined;
}

function retryLater(graphId: string, saves: PendingSaves): void {
  const waitMs = Math.min(LONGEST_RETRY_MS, 2000 * 2 ** saves.failures++);
  saves.retry = setTimeout(() => {
    // Another window may have saved a newer state since. Where ours had no room, the copy can be an older one.
    if (saves.hasCopy) saves.text = readCopyText(graphId) ?? saves.text;
    planRequest(graphId, saves).catch(() => {
      // Noted above, and tried again.
    });
  }, waitMs);
}

/** Another window has deleted the project. */
class DeletedError extends Error {}

/** The stored graph is one that no window here has seen. */
class ReplacedError extends Error {}

async function postGraph(graphId: string, graphText: string): Promise<void> {
  // Large graphs take a while to turn into text, so that happens once.
  const body = `{"graphId":${JSON.stringify(graphId)},"graph":${graphText}}`;
  const response = await fetch('/api/persist-graph', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
  }).catch((cause) => {
    // The browser only says "Failed to fetch".
    throw new Error("Kestrelbay's server does not answer", { cause });
  });
  if (response.status === 410) throw new DeletedError();
  if (response.ok) return;
  const reason = await describeRefusal(response, body.length);
  throw response.status === 412 ? new ReplacedError(reason) : new Error(reason);
}

async function describeRefusal(response: Response, sentLength: number): Promise<string> {
  const { status } = response;
  if (status === 401) return UNKNOWN_WINDOW;
  // The server's own words tell neither what is too large nor what helps.
  if (status === 413) {
    const size = Math.round(sentLength / 1024);
    return `Graph data too large (${size}KB). Consider reducing node data or splitting the graph.`;
  }
  if (response.headers.get('content-type')?.includes('application/json')) {
    try {
      const { error, details } = recordOf(await response.json());
      return (
        [error, details].filter((part) => typeof part === 'string').join(': ') || `Server error ${status}`
      );
    } catch (error) {
      return `Failed to parse error response: ${errorMessage(error)}`;
    }
  }
  return `Server error ${status}: ${cutText(await response.text(), 200)}`;
}

/** Previews and uploads are files of the workspace already; a graph that held them would grow without end. */
function withoutImagePayloads(nodes: CanvasNode[]): CanvasNode[] {
  return nodes.map((node) => {
    if (!node.data || !IMAGE_NODE_TYPES.has(node.type ?? '')) return node;
    const { imagePreview, uploadedFile, ...data } = node.data;
    return { ...node, data };
  });
}

function noteProblem(graphId: string, problem: string | null): void {
  const { [graphId]: known, ...others } = saveProblems.getState();
  if ((known ?? null) === problem) return;
  saveProblems.setState(problem ? { ...others, [graphId]: problem } : others, true);
}
