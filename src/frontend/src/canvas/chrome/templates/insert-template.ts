import { countOf } from '#lib/words/count-of.js';
import type { CanvasEdge, CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import type { CanvasTemplate } from '#shared/projects/templates.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { readContextProfile } from '../../controller/context-profile.js';
import { changeForUser } from '../../controller/user-changes.js';
import { createFileBringing } from '../../files/bring-files.js';
import { findOpenPlace } from '../../palette/open-place.js';
import { boxOf, surround } from '../../surface/near-view.js';

const MARGIN = 100;
const GAP = 64;

/**
 * Adds a fresh copy of the template near the upper left corner of what the user sees, where it covers nothing, and offers to
 * take it back.
 */
export async function insertTemplate(
  canvas: CanvasOps,
  { name, nodeTemplates, edgeTemplates }: CanvasTemplate,
): Promise<void> {
  const now = Date.now();
  const profile = nodeTemplates.some(({ type }) => type === 'contextProfile')
    ? await readContextProfile()
    : {};

  const bringFile = createFileBringing(canvas);
  const idByTempId = new Map(nodeTemplates.map(({ type, tempId }) => [tempId, `${type}-${now}-${tempId}`]));
  const copies = await Promise.all(
    nodeTemplates.map(
      async ({ tempId, type, relativePosition, data, size, ...given }): Promise<CanvasNode> => {
        const style = given.style ?? (size ? undefined : findDefaultSize(type));
        const own = await bringFile(data);
        return {
          id: idByTempId.get(tempId)!,
          type,
          position: relativePosition,
          data: {
            projectId: canvas.projectId,
            ...own,
            ...(type === 'contextProfile' && profile),
            // What a message's node is called tells how far it was when the template was made.
            label: QUESTION_TYPES.has(type) ? undefined : (data.label ?? type),
          },
          ...(style && { style }),
          ...(size && { measured: size }),
        };
      },
    ),
  );
  const edges = edgeTemplates
    .flatMap(({ sourceTempId, targetTempId, autoForward }) => {
      const source = idByTempId.get(sourceTempId);
      const target = idByTempId.get(targetTempId);
      return source && target ? [{ source, target, ...(autoForward && { data: { autoForward } }) }] : [];
    })
    .map((edge, index): CanvasEdge => ({ id: `e-tpl-${now}-${index}`, ...edge }));

  const nodes = placeTogether(canvas, copies);
  const insert = () => {
    canvas.setNodes((shown) => [...shown, ...nodes]);
    canvas.setEdges((shown) => [...shown, ...edges]);
  };
  changeForUser(canvas, insert, `Template "${name}" loaded (${countOf(nodeTemplates.length, 'node')})`);
  const [first] = nodes;
  if (first) canvas.showNode(first.id, { isAsked: true });
}

/** Input nodes are wider than they count before they are shown. */
function findDefaultSize(type: string): Partial<NodeSize> | undefined {
  return CHAT_INPUT_TYPES.has(type) ? { width: TALK_WIDTH } : findNodeKind(type)?.templateSize;
}

/** Nodes whose size the template does not know may have to move out of the way of the others. */
function placeTogether(canvas: CanvasOps, copies: CanvasNode[]): CanvasNode[] {
  const placed = new Map(copies.flatMap((node) => (node.measured ? [[node.id, node]] : [])));
  for (const node of spreadColumns(copies.filter(({ measured }) => !measured))) {
    const position = findOpenPlace({ getNodes: () => [...placed.values()] }, node);
    placed.set(node.id, { ...node, position });
  }
  const apart = copies.map(({ id }) => placed.get(id)!);
  const { x, y, zoom } = canvas.getViewport();
  const position = { x: -x / zoom + MARGIN, y: -y / zoom + MARGIN };
  const frame = apart.map(boxOf).reduce(surround, { left: 0, top: 0, right: 0, bottom: 0 });
  const style = { width: frame.right, height: frame.bottom };
  const corner = findOpenPlace(canvas, { id: '', position, data: {}, style });
  return apart.map((node) => ({
    ...node,
    position: { x: corner.x + node.position.x, y: corner.y + node.position.y },
  }));
}

/** What stands side by side in a template does so here, too, with all that stands in one column. */
function spreadColumns(nodes: CanvasNode[]): CanvasNode[] {
  const spread: CanvasNode[] = [];
  for (const x of [...new Set(nodes.map(({ position }) => position.x))].sort((a, b) => a - b)) {
    const column = nodes.filter(({ position }) => position.x === x);
    const isBeside = ({ position }: CanvasNode) => column.some((node) => node.position.y === position.y);
    const left = Math.max(x, ...spread.filter(isBeside).map((node) => boxOf(node).right + GAP));
    spread.push(...column.map((node) => ({ ...node, position: { x: left, y: node.position.y } })));
  }
  return spread;
}
