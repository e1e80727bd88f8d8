import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import { randomId } from '../../../../shared/graph/random-id.js';
import { isRecord, type JsonRecord } from '../../../../shared/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { createChainEdge } from './chain-edge.js';

/** Where the nodes of a turn end so far; the next ones go right of it. */
export type ChainEnd = { nodeId: string; x: number; y: number };

type ToolOutcome = { toolName: string; result: unknown; edgeColour: string };

const NODE_STEP = 560;

/** Shows the pictures that a model took of a page. Returns the new end of the chain, or null when there are none. */
export function spawnCapturePreviewNodes(
  canvas: CanvasOps,
  end: ChainEnd,
  { toolName, result, edgeColour }: ToolOutcome,
): ChainEnd | null {
  const { screenshots } = readSuccess(toolName === 'capture_preview' && result);
  if (!Array.isArray(screenshots)) return null;
  const nodes = screenshots
    .filter((shot) => isRecord(shot) && typeof shot.imagePath === 'string' && shot.imagePath)
    .map(({ imagePath, label, viewport }) => ({
      id: `capture_img_${randomId(6)}`,
      type: 'imageContext',
      style: { width: 320 },
      data: {
        label: label || `Screenshot: ${viewport || 'desktop'}`,
        filePath: imagePath,
        fileName: imagePath.split(/[/\\]/).at(-1) || 'screenshot.png',
        fileSize: 0,
        fileType: 'image/png',
        lastModified: new Date().toISOString(),
        status: 'attached',
        projectId: canvas.projectId,
      },
    }));
  return appendToChain(canvas, end, nodes, edgeColour);
}

/** Shows a drawing that a model made. Returns the new end of the chain, or null when there is none. */
export function spawnSvgDisplayNode(
  canvas: CanvasOps,
  end: ChainEnd,
  { toolName, result, edgeColour }: ToolOutcome,
): ChainEnd | null {
  const drawing = readSuccess(toolName === 'render_svg' && result);
  const { svg, title, caption, filePath, fileName, projectId } = drawing;
  if (typeof svg !== 'string' || !svg) return null;
  const node = {
    id: `svg_${randomId(6)}`,
    type: 'svgDisplay',
    style: { width: 560 },
    data: {
      label: typeof title === 'string' && title ? title : 'SVG',
      svg,
      title,
      caption,
      status: 'ready',
      filePath,
      fileName,
      projectId: typeof projectId === 'string' && projectId ? projectId : canvas.projectId,
    },
  };
  return appendToChain(canvas, end, [node], edgeColour);
}

/** The result of a tool that has done its work; empty otherwise. */
function readSuccess(result: unknown): JsonRecord {
  let outcome = result;
  if (typeof result === 'string') {
    try {
      outcome = JSON.parse(result);
    } catch {
      return {};
    }
  }
  return isRecord(outcome) && outcome.success === true ? outcome : {};
}

function appendToChain(
  canvas: CanvasOps,
  end: ChainEnd,
  added: Omit<CanvasNode, 'position'>[],
  edgeColour: string,
): ChainEnd | null {
  let last = end;
  for (const node of added) {
    const x = last.x + NODE_STEP;
    const next = { nodeId: node.id, x, y: canvas.findFreeY(x, end.y, NODE_STEP, 400, 40) };
    const edge = createChainEdge(last.nodeId, node.id, edgeColour);
    canvas.setNodes((nodes) => [...nodes, { ...node, position: { x: next.x, y: next.y } }]);
    canvas.setEdges((edges) => [...edges, edge]);
    last = next;
  }
  return last === end ? null : last;
}
