/*
 * Turns the result of two tools, capture_preview and render_svg, into nodes that have no position
 * yet. Both functions pass the result through readSuccess, which yields an empty record for
 * another tool, a failure or unreadable text. The field they need is then missing, and they return
 * an empty list, so a caller can try both on any outcome.
 */
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

type SideNode = Omit<CanvasNode, 'position'>;

type ToolOutcome = { toolName: string; result: unknown; projectId: string };

/** The pictures that a model took of a page. */
export function createCapturePreviewNodes({ toolName, result, projectId }: ToolOutcome): SideNode[] {
  // For another tool the argument is false, which is no record and so counts as no success.
  const { screenshots } = readSuccess(toolName === 'capture_preview' && result);
  if (!Array.isArray(screenshots)) return [];
  // A shot without a path has no picture to show and is left out; the rest keep their order.
  return screenshots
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
        projectId,
      },
    }));
}

/** The drawing that a model made, if it made one. */
export function createSvgDisplayNodes({ toolName, result, projectId }: ToolOutcome): SideNode[] {
  const drawing = readSuccess(toolName === 'render_svg' && result);
  // These fields come from the tool unchecked, so svg and the title used as label are tested for
  // being text before use.
  const { svg, title, caption, filePath, fileName } = drawing;
  if (typeof svg !== 'string' || !svg) return [];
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
      projectId: typeof drawing.projectId === 'string' && drawing.projectId ? drawing.projectId : projectId,
    },
  };
  return [node];
}

/** The result of a tool that has done its work; empty otherwise. */
function readSuccess(result: unknown): JsonRecord {
  let outcome = result;
  // A result may arrive as an object or as its JSON text.
  if (typeof result === 'string') {
    try {
      outcome = JSON.parse(result);
    } catch {
      return {};
    }
  }
  // Only the value true counts as success; a text such as 'true' does not.
  return isRecord(outcome) && outcome.success === true ? outcome : {};
}
