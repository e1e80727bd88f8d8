/*
 * Draws a fixed notice on nodes of a retired kind, which tells the user that the node can be
 * deleted and which one to add instead. It has no state and no actions of its own.
 */
import { TriangleAlert } from 'lucide-react';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';

/** In the colour of `text-sun`, which the shell needs as a number. */
const LOOK = { accent: '#fbbf24' };

/** Graphs from earlier versions still hold nodes of this kind. */
export function UserContextNode({ id, data, selected }: CanvasNodeProps) {
  // `data` goes to the shell alone, so whatever an old graph stored in the node has no effect on
  // the wording of the notice.
  return (
    <NodeShell {...{ id, data, selected }} look={LOOK} minWidth={260} minHeight={120}>
      <NodeColumn>
        <div className="m-2 flex flex-auto flex-col gap-1.5 rounded-md border border-sun/60 border-dashed p-3 text-ink-soft text-sm">
          <h3 className="flex items-center gap-2 font-medium text-sun">
            <TriangleAlert aria-hidden className="size-4 shrink-0" />
            User Context — deprecated
          </h3>
          <p>The User Context node is no longer maintained. Its data source (Surface Context) was retired.</p>
          <p>
            Safe to delete. Add a <strong className="text-ink">Profile Context</strong> node for the canonical
            profile instead.
          </p>
        </div>
      </NodeColumn>
    </NodeShell>
  );
}
