import { showToast } from '#lib/window/toast.js';
import type { CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { createChatActions } from '../actions/create-chat-actions.js';
import { fetchLostAnswers, hasLostAnswers } from '../actions/lost-answers.js';
import { startAutoForward } from '../forwarding/auto-forward.js';
import { nameEarlyAuthors } from '../forwarding/name-early-authors.js';
import { readCopy } from '../graph/graph-cache.js';
import { onGraphReplaced, unsavedGraph } from '../graph/graph-saves.js';
import { loadGraph } from '../graph/graph-store.js';
import { orderOldTalk } from '../layout/order-old-talk.js';
import { createAutoSave } from './auto-save.js';
import { createCanvasStore } from './canvas-state.js';
import type { CanvasView } from './canvas-view.js';
import { createCanvasOps } from './create-canvas-ops.js';
import { endInterruptedTurn, isUnderWay } from './interrupted-turns.js';
import { startNodeUpdates } from './node-updates.js';
import { announceTurn, isTurnRunning, untilTurnsRest } from './running-turns.js';
import { createSharedGraph } from './shared-graph.js';
import { buildDefaultGraph, DEFAULT_GRAPH_EDGES, DEFAULT_GRAPH_NODES } from './starting-graph.js';
import { startWindowSync } from './window-sync.js';

/** So many nodes can be drawn at once without a wait that a person notices. */
const QUICKLY_DRAWN_NODES = 100;

export type GraphController = ReturnType<typeof createGraphController>;

type Options = {
  graphId: string;
  projectId: string;
  /** Called when nobody looks at the graph any more, no turn runs in it, and all is handed to the graph store. */
  onClosed: () => void;
};

/** Keeps one graph, loads it and saves it, apart from the component that shows it: turns go on without one. */
export function createGraphController({ graphId, projectId, onClosed }: Options) {
  const store = createCanvasStore();
  const { getState, setState } = store;
  let view: CanvasView | null = null;
  let loading = Promise.resolve();
  const shared = createSharedGraph();
  let viewers = 0;
  let isClosed = false;
  let isWatchingTurns = false;

  const autoSave = createAutoSave({
    graphId,
    readGraph,
    onProblem(problem) {
      // Canvas and chat show it themselves for as long as it lasts.
      if (viewers === 0) showToast(`Changes of the graph are not saved yet: ${problem}`, 5000, 'error');
    },
  });
  const stopSync = startWindowSync({
    graphId,
    getNodes: () => getState().nodes,
    getCommon: shared.getCommon,
    whenLoaded: () => loading,
    takeOver,
  });
  const stopJoining = onGraphReplaced(graphId, (theirs) => {
    takeOver(theirs, shared.mergeFromOutside);
    autoSave.drop();
    return readGraph();
  });

  const canvas = createCanvasOps({
    graphId,
    projectId,
    store,
    getView: () => view,
    noteChange,
    saveNow,
    runTurn,
  });
  const stopUpdates = startNodeUpdates(canvas, () => viewers > 0);
  const actions = createChatActions(canvas);
  const autoForward = startAutoForward({ store, canvas, actions });

  function readGraph(): SavedGraph {
    const { nodes, edges, viewport } = getState();
    const saves = shared.noteSave({ nodes, edges });
    return { nodes, edges, ...(viewport && { viewport }), saves };
  }

  /** Adds what another window has saved, or another computer, to what has changed here, where answers may be arriving. */
  function takeOver(theirs: SavedGraph, merge = shared.merge): void {
    const { phase, nodes, edges } = getState();
    if (phase !== 'ready') return;
    const news = { ...theirs, nodes: theirs.nodes.map(completeNode), edges: theirs.edges ?? [] };
    const { graph, isMore } = merge(news, { nodes, edges });
    autoForward.withoutForwarding(() => setState(graph));
    if (isMore) noteChange();
    void takeUpAnswers();
  }

  /** Goes on with answers whose window has been closed while this one looked on. */
  async function takeUpAnswers(): Promise<void> {
    const isWaiting = () => hasLostAnswers(canvas) || getState().nodes.some(isUnderWay);
    const isLookingOn = () => !isClosed && getState().runningTurns === 0 && isWaiting();
    if (isWatchingTurns || !isLookingOn()) return;
    isWatchingTurns = true;
    await untilTurnsRest(graphId);
    isWatchingTurns = false;
    if (!isLookingOn()) return;
    if (hasLostAnswers(canvas)) {
      await runTurn(() => fetchLostAnswers(canvas));
      // Meanwhile another window may have asked something.
      if (getState().nodes.some(isUnderWay)) await untilTurnsRest(graphId);
    }
    if (getState().runningTurns > 0 || !getState().nodes.some(isUnderWay)) return;
    // Nobody has these answers.
    canvas.setNodes((nodes) =>
      nodes.map((node) => (isUnderWay(node) ? endInterruptedTurn(node, 'Kestrelbay closed') : node)),
    );
  }

  function noteChange(): void {
    if (canSave()) autoSave.noteChange();
  }

  async function saveNow(): Promise<void> {
    if (canSave()) await autoSave.saveNow();
  }

  /** Before it is loaded, the graph here is not the user's, and must not take its place. */
  function canSave(): boolean {
    return graphId !== '' && !isClosed && getState().phase === 'ready';
  }

  function load(): Promise<void> {
    loading = loadAndShow();
    return loading;
  }

  async function loadAndShow(): Promise<void> {
    setState({ phase: 'loading', loadError: null });
    if (!graphId) {
      show({ nodes: DEFAULT_GRAPH_NODES, edges: DEFAULT_GRAPH_EDGES });
      return;
    }
    let graph: SavedGraph | null;
    // Before and after: the graph may have been read just before the end of a turn, or just after its beginning.
    const wasTurnRunning = await isTurnRunning(graphId);
    try {
      graph = await loadGraph(graphId);
    } catch (error) {
      setState({ phase: 'failed', loadError: errorMessage(error) });
      return;
    }
    if (Array.isArray(graph?.nodes)) {
      const isTurnRunningElsewhere = wasTurnRunning || (await isTurnRunning(graphId));
      show(graph, isTurnRunningElsewhere);
      if (isTurnRunningElsewhere) void takeUpAnswers();
      else if (hasLostAnswers(canvas)) void runTurn(() => fetchLostAnswers(canvas));
      if (unsavedGraph(graphId)) noteChange();
      return;
    }
    show(await buildStartingGraph());
    void saveNow();
  }

  /** For a user whose server cannot read the graph: what this computer still has of it. */
  function openLocalCopy(): void {
    const copy = readCopy(graphId);
    if (copy) show(copy);
  }

  function show(graph: SavedGraph, isTurnRunningElsewhere = false): void {
    const { nodes, edges, viewport } = graph;
    // A view without a place would take the whole interface down.
    const hasViewport = [viewport?.x, viewport?.y, viewport?.zoom].every(Number.isFinite);
    const ids = new Set(nodes.length > QUICKLY_DRAWN_NODES ? nodes.map(({ id }) => id) : []);
    const given = nameEarlyAuthors({ nodes: nodes.map(completeNode), edges: edges ?? [] });
    const ordered = orderOldTalk(given);
    const complete = ordered ?? given.nodes;
    const shown = {
      nodes: isTurnRunningElsewhere
        ? complete
        : complete.map((node) => endInterruptedTurn(node, 'Kestrelbay closed')),
      edges: given.edges,
    };
    shared.begin(graph, shown);
    autoForward.withoutForwarding(() =>
      setState({
        ...shown,
        phase: 'ready',
        viewport: hasViewport && !ordered ? viewport : null,
        undrawnNodes: ids,
        outlinedNodes: ids,
      }),
    );
  }

  async function runTurn(turn: () => Promise<void>): Promise<void> {
    setState(({ runningTurns }) => ({ runningTurns: runningTurns + 1 }));
    try {
      const running = turn();
      announceTurn(graphId, running);
      await running;
    } finally {
      setState(({ runningTurns }) => ({ runningTurns: runningTurns - 1 }));
      // An answer cost time and money, so it does not wait until the graph is quiet.
      void autoSave.flush();
      void closeWhenIdle();
    }
  }

  /** Keeps the graph open until the function that it returns is called. */
  function hold(): () => void {
    viewers++;
    return () => {
      viewers--;
      void closeWhenIdle();
    };
  }

  function lendView(lent: CanvasView): () => void {
    view = lent;
    return () => {
      view = null;
    };
  }

  async function closeWhenIdle(): Promise<void> {
    if (viewers > 0) return;
    await autoSave.flush();
    if (isClosed || viewers > 0 || getState().runningTurns > 0 || autoSave.hasChanges()) return;
    close();
  }

  /** Ends without saving what has changed since the last save. */
  function close(): void {
    isClosed = true;
    autoSave.drop();
    stopSync();
    stopJoining();
    stopUpdates();
    // In a graph that was deleted meanwhile nobody would see the answers, which cost money and change files. Turns end with
    // the message that began them.
    setState(({ nodes }) => ({
      nodes: nodes.filter(({ data }) => data.interactionState !== 'processing'),
    }));
    onClosed();
  }

  return {
    store,
    canvas,
    actions,
    load,
    openLocalCopy,
    noteChange,
    flush: autoSave.flush,
    hold,
    lendView,
    close,
  };
}

/** Graphs that were made elsewhere may lack what the widget and the nodes rely on. */
function completeNode(node: CanvasNode): CanvasNode {
  if (node.position && node.data) return node;
  return { ...node, position: node.position ?? { x: 0, y: 0 }, data: node.data ?? {} };
}

async function buildStartingGraph(): Promise<SavedGraph> {
  try {
    return await buildDefaultGraph();
  } catch (error) {
    console.error('[NodeCanvas] The starting graph could not be built:', error);
    return { nodes: DEFAULT_GRAPH_NODES, edges: DEFAULT_GRAPH_EDGES };
  }
}
