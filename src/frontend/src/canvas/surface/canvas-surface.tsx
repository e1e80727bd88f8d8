import { Background, ReactFlow, useReactFlow } from '@xyflow/react';
import { type MouseEvent, useEffect, useMemo, useState } from 'react';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { AnimatedEdge } from '../edges/animated-edge.js';
import { FlowConnectionLine } from '../edges/flow-connection-line.js';
import { NODE_TYPES } from '../nodes/node-types.js';
import { BranchManager } from '../runs/branches/branch-manager.js';
import { BackToTalk } from './back-to-talk.js';
import { CanvasControls } from './canvas-controls.js';
import { centreOn } from './centre-on.js';
import { connectNodes } from './connect-nodes.js';
import { markConnecting } from './connecting.js';
import { EdgeMenu, type EdgeMenuRequest } from './edge-menu.js';
import { FarQuestions } from './far-questions.js';
import { keepPlaces, keepPlacesBeforeKeys } from './keep-places.js';
import { createRoomMaker } from './make-room.js';
import { FAR_ZOOM, isTalk } from './questions.js';
import { markMoving, QuietMap } from './quiet-map.js';
import { useBoxSelection } from './use-box-selection.js';
import { KEY_HINTS, useConnectionKeys } from './use-connection-keys.js';
import { useGradualDrawing } from './use-gradual-drawing.js';
import { useKeepInputInSight } from './use-keep-input-in-sight.js';
import { useOutliningAgain } from './use-outlining-again.js';
import { useShowWriting } from './use-show-writing.js';
import { useShownGraph } from './use-shown-graph.js';
import { useStartViewport } from './use-start-viewport.js';
import { KEEPS_WHEEL, useWheelOverNodes } from './use-wheel-over-nodes.js';
import { FIT_OPTIONS, PAN_RANGE, ZOOM_RANGE } from './view-frame.js';
import { applyEdgeChanges, applyNodeChanges, keepViewport } from './widget-changes.js';
import './surface.css';

/** Imported graphs name other forms, which would run around their nodes. */
const EDGE_FORMS = ['default', 'bezier', 'smoothstep', 'step', 'straight', 'simplebezier'];
const EDGE_TYPES = Object.fromEntries(EDGE_FORMS.map((form) => [form, AnimatedEdge]));
const NO_ATTRIBUTION = { hideAttribution: true };

/** Unlisted types of nodes and edges are in order: the registries' defaults draw them. */
const UNLISTED_TYPE_CODES = ['003', '011'];

function warn(code: string, message: string): void {
  if (!UNLISTED_TYPE_CODES.includes(code)) console.warn(`[NodeCanvas] ${message}`);
}

/** The graph itself, in the widget that draws, moves and connects its nodes. */
export function CanvasSurface({ element }: { element: HTMLElement }) {
  const controller = useController();
  const flow = useReactFlow();
  const { canvas } = controller;
  const { nodes, edges } = useShownGraph();
  const [edgeMenu, setEdgeMenu] = useState<EdgeMenuRequest | null>(null);
  const [managedNodeId, setManagedNodeId] = useState<string | null>(null);
  const startViewport = useStartViewport(element);
  useGradualDrawing(element, startViewport);
  useOutliningAgain(element);
  useWheelOverNodes(element);
  useShowWriting(element);
  useKeepInputInSight(element);
  useConnectionKeys(element);
  useBoxSelection(element);
  const roomMaker = useMemo(() => createRoomMaker(controller), [controller]);
  useEffect(() => roomMaker.settle, [roomMaker]);
  // A handler that is new with each change of the graph has the widget draw all nodes and edges anew.
  const handlers = useMemo(
    () => ({
      onNodesChange: applyNodeChanges(controller, roomMaker.makeRoom, keepPlacesBeforeKeys(canvas)),
      onEdgesChange: applyEdgeChanges(controller),
      onMoveEnd: keepViewport(controller),
      onConnect: connectNodes(canvas),
      ...markConnecting(element),
      ...markMoving(element),
      ...keepPlaces(canvas),
      onNodeClick(event: MouseEvent, node: CanvasNode) {
        // From afar, one presses a message in order to read it.
        const isFar = flow.getZoom() < FAR_ZOOM && isTalk(node);
        if (isFar && !event.shiftKey && !event.ctrlKey && !event.metaKey) centreOn(flow, node, 1);
      },
      onEdgeContextMenu(event: MouseEvent, { id }: CanvasEdge) {
        event.preventDefault();
        setEdgeMenu({ edgeId: id, x: event.clientX, y: event.clientY });
      },
    }),
    [controller, canvas, element, roomMaker, flow],
  );

  return (
    <>
      <ReactFlow<CanvasNode, CanvasEdge>
        {...handlers}
        nodes={nodes}
        edges={edges}
        nodeTypes={NODE_TYPES}
        edgeTypes={EDGE_TYPES}
        connectionLineComponent={FlowConnectionLine}
        {...ZOOM_RANGE}
        translateExtent={PAN_RANGE}
        // One reads a conversation as any page. With Ctrl or two fingers the wheel zooms.
        panOnScroll
        panOnScrollSpeed={1}
        defaultViewport={startViewport}
        fitView={!startViewport && !canvas.isFollowing()}
        fitViewOptions={FIT_OPTIONS}
        // The selected node's edges would run across the text of its neighbours.
        elevateEdgesOnSelect={false}
        ariaLabelConfig={KEY_HINTS}
        deleteKeyCode={null}
        noWheelClassName={KEEPS_WHEEL}
        nodeDragThreshold={30}
        onError={warn}
        proOptions={NO_ATTRIBUTION}
      >
        <Background gap={24} color="var(--color-line)" />
        <QuietMap />
        <CanvasControls />
        <FarQuestions />
      </ReactFlow>
      <BackToTalk element={element} />
      {edgeMenu && (
        <EdgeMenu {...edgeMenu} onManageBranches={setManagedNodeId} onClose={() => setEdgeMenu(null)} />
      )}
      {managedNodeId && <BranchManager sourceNodeId={managedNodeId} onClose={() => setManagedNodeId(null)} />}
    </>
  );
}
