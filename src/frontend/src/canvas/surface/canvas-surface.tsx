import { Background, MiniMap, ReactFlow } from '@xyflow/react';
import { useMemo, useState } from 'react';
import type { CanvasEdge, CanvasNode } from '../../../../shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { AnimatedEdge } from '../edges/animated-edge.js';
import { FlowConnectionLine } from '../edges/flow-connection-line.js';
import { NODE_TYPES } from '../nodes/node-types.js';
import { BranchManager } from '../runs/branches/branch-manager.js';
import { CanvasControls } from './canvas-controls.js';
import { connectNodes } from './connect-nodes.js';
import { markConnecting } from './connecting.js';
import { EdgeMenu, type EdgeMenuRequest } from './edge-menu.js';
import { chooseStartViewport } from './start-viewport.js';
import { useGradualDrawing } from './use-gradual-drawing.js';
import { useKeepInputInSight } from './use-keep-input-in-sight.js';
import { useShowWriting } from './use-show-writing.js';
import { useShownGraph } from './use-shown-graph.js';
import { KEEPS_WHEEL, useWheelOverNodes } from './use-wheel-over-nodes.js';
import { FIT_OPTIONS, PAN_RANGE, ZOOM_RANGE } from './view-frame.js';
import { applyEdgeChanges, applyNodeChanges, keepViewport } from './widget-changes.js';
import './surface.css';

const EDGE_TYPES = { default: AnimatedEdge };
/** Above the bar of nodes, which rises with the drawer below the canvas. */
const MAP_SIZE = { width: 160, height: 100, bottom: 'calc(var(--canvas-drawer-height, 0px) + 56px)' };
const NO_ATTRIBUTION = { hideAttribution: true };

/** Unlisted types of nodes and edges are in order: the registries' defaults draw them. */
const UNLISTED_TYPE_CODES = ['003', '011'];

function warn(code: string, message: string): void {
  if (!UNLISTED_TYPE_CODES.includes(code)) console.warn(`[NodeCanvas] ${message}`);
}

/** The graph itself, in the widget that draws, moves and connects its nodes. */
export function CanvasSurface({ element }: { element: HTMLElement }) {
  const controller = useController();
  const { canvas, store } = controller;
  const { nodes, edges } = useShownGraph();
  const [edgeMenu, setEdgeMenu] = useState<EdgeMenuRequest | null>(null);
  const [managedNodeId, setManagedNodeId] = useState<string | null>(null);
  const [startViewport] = useState(() => chooseStartViewport(store.getState(), element));
  useGradualDrawing(element, startViewport);
  useWheelOverNodes(element);
  useShowWriting(element);
  useKeepInputInSight(element);
  const handlers = useMemo(
    () => ({
      onNodesChange: applyNodeChanges(controller),
      onEdgesChange: applyEdgeChanges(controller),
      onMoveEnd: keepViewport(controller),
      onConnect: connectNodes(canvas),
      ...markConnecting(element),
    }),
    [controller, canvas, element],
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
        defaultViewport={startViewport}
        fitView={!startViewport && !canvas.isFollowing()}
        fitViewOptions={FIT_OPTIONS}
        // The selected node's edges would run across the text of its neighbours.
        elevateEdgesOnSelect={false}
        deleteKeyCode={null}
        noWheelClassName={KEEPS_WHEEL}
        nodeDragThreshold={30}
        onError={warn}
        proOptions={NO_ATTRIBUTION}
        onEdgeContextMenu={(event, { id }) => {
          event.preventDefault();
          setEdgeMenu({ edgeId: id, x: event.clientX, y: event.clientY });
        }}
      >
        <Background gap={24} color="var(--color-line)" />
        <MiniMap pannable zoomable style={MAP_SIZE} />
        <CanvasControls />
      </ReactFlow>
      {edgeMenu && (
        <EdgeMenu {...edgeMenu} onManageBranches={setManagedNodeId} onClose={() => setEdgeMenu(null)} />
      )}
      {managedNodeId && <BranchManager sourceNodeId={managedNodeId} onClose={() => setManagedNodeId(null)} />}
    </>
  );
}
