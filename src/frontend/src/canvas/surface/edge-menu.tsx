import { PointerMenu } from '#lib/ui/pointer-menu.js';
import { useCanvas, useCanvasState } from '../controller/canvas-context.js';
import { changeForUser, deleteEdges } from '../controller/user-changes.js';
import { listBranches } from '../runs/branches/managed-branches.js';

export type EdgeMenuRequest = { edgeId: string; x: number; y: number };

type EdgeMenuProps = EdgeMenuRequest & {
  onManageBranches: (sourceNodeId: string) => void;
  onClose: () => void;
};

export function EdgeMenu({ edgeId, x, y, onManageBranches, onClose }: EdgeMenuProps) {
  const canvas = useCanvas();
  const edge = useCanvasState(({ edges }) => edges.find(({ id }) => id === edgeId));
  const isManaged = useCanvasState(
    ({ nodes, edges }) =>
      edge !== undefined && listBranches(edge.source, nodes, edges).some(({ id }) => id === edgeId),
  );
  if (!edge) return null;
  const autoForward = edge.data?.autoForward === true;

  return (
    <PointerMenu
      {...{ x, y, onClose }}
      entries={[
        {
          label: autoForward ? 'Disable Auto-Forward' : 'Enable Auto-Forward',
          onSelect: () =>
            changeForUser(canvas, () =>
              canvas.setEdges((edges) =>
                edges.map((edge) =>
                  edge.id === edgeId ? { ...edge, data: { ...edge.data, autoForward: !autoForward } } : edge,
                ),
              ),
            ),
        },
        ...(isManaged ? [{ label: 'Manage Branches', onSelect: () => onManageBranches(edge.source) }] : []),
        'separator',
        {
          label: 'Delete Edge',
          isDanger: true,
          onSelect: () => deleteEdges(canvas, ({ id }) => id === edgeId),
        },
      ]}
    />
  );
}
