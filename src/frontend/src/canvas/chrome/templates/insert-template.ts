import type { CanvasEdge, CanvasNode, NodeSize } from '../../../../../shared/graph/graph-records.js';
import { ownValue } from '../../../../../shared/records.js';
import type { CanvasTemplate } from '../../../../../shared/templates.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { readContextProfile } from '../../controller/context-profile.js';

/** Nodes that are hard to read at their natural size. */
const DEFAULT_SIZES: Record<string, NodeSize> = {
  codeNode: { width: 480, height: 420 },
  codeFile: { width: 480, height: 360 },
  shellOutput: { width: 480, height: 300 },
};
const MARGIN = 100;

/** Adds a fresh copy of the template near the upper left corner of what the user sees. */
export async function insertTemplate(
  canvas: CanvasOps,
  { nodeTemplates, edgeTemplates }: CanvasTemplate,
): Promise<void> {
  const { x, y, zoom } = canvas.getViewport();
  const corner = { x: -x / zoom + MARGIN, y: -y / zoom + MARGIN };
  const now = Date.now();
  const profile = nodeTemplates.some(({ type }) => type === 'contextProfile')
    ? await readContextProfile()
    : {};

  const idByTempId = new Map(nodeTemplates.map(({ type, tempId }) => [tempId, `${type}-${now}-${tempId}`]));
  const nodes = nodeTemplates.map(({ tempId, type, relativePosition, data }): CanvasNode => {
    const style = ownValue(DEFAULT_SIZES, type);
    return {
      id: idByTempId.get(tempId)!,
      type,
      position: { x: corner.x + relativePosition.x, y: corner.y + relativePosition.y },
      data: { ...data, ...(type === 'contextProfile' && profile), label: data.label ?? type },
      ...(style && { style }),
    };
  });
  const edges = edgeTemplates
    .flatMap(({ sourceTempId, targetTempId, autoForward }) => {
      const source = idByTempId.get(sourceTempId);
      const target = idByTempId.get(targetTempId);
      return source && target ? [{ source, target, ...(autoForward && { data: { autoForward } }) }] : [];
    })
    .map((edge, index): CanvasEdge => ({ id: `e-tpl-${now}-${index}`, ...edge }));

  canvas.setNodes((shown) => [...shown, ...nodes]);
  canvas.setEdges((shown) => [...shown, ...edges]);
}
