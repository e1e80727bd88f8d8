import { Hand } from 'lucide-react';
import { classNames } from '../../../../lib/class-names.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { listIn } from '../../../graph/node-fields.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { StatusBadge } from '../../kit/marks/status-badge.js';
import { HANDOFF_STATUS_STYLES } from '../../kit/marks/work-status.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { CreatedBy } from '../created-by.js';
import type { HandoffData } from './handoff-data.js';
import { HandoffProgress } from './handoff-progress.js';

/** Work that an agent leaves to the user, step by step. */
export function HandoffNode({ id, data, selected }: CanvasNodeProps<HandoffData>) {
  const canvas = useCanvas();
  const { status = 'pending' } = data;
  const change = (fields: Partial<HandoffData>) => canvas.updateNodeData(id, fields);
  const startOver = { blockedReason: undefined, completedAt: undefined, notes: undefined };
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.handoff} minWidth={320} minHeight={200}>
      <NodeColumn>
        <NodeHeader icon={Hand} title={data.title || 'Handoff'} isBypassed={data.bypassed}>
          <span className={classNames(status === 'pending' && 'animate-pulse')}>
            <StatusBadge styles={HANDOFF_STATUS_STYLES} status={status} />
          </span>
          {status !== 'pending' && (
            <NodeButton
              look="quiet"
              title="Reset to pending"
              onClick={() => change({ status: 'pending', ...startOver })}
            >
              Reset
            </NodeButton>
          )}
        </NodeHeader>
        <NodeBody>
          <ol className="mb-3 ml-5 flex list-decimal flex-col gap-1 empty:hidden">
            {listIn(data.instructions).map((instruction, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: steps may repeat
              <li key={index} className="whitespace-pre-wrap break-words">
                {String(instruction)}
              </li>
            ))}
          </ol>
          <HandoffProgress data={data} status={status} onChange={change} />
        </NodeBody>
        <CreatedBy creator={data.createdBy} />
      </NodeColumn>
    </NodeShell>
  );
}
