import { Check, Split } from 'lucide-react';
import type { NodeData } from '../../../../../../shared/graph/graph-records.js';
import { classNames } from '../../../../lib/class-names.js';
import { Badge } from '../../../../lib/ui/badge.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { listIn, recordIn, textIn } from '../../../graph/node-fields.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { CreatedBy } from '../created-by.js';
import { CustomResponse } from './custom-response.js';

type DecisionOption = { id: string; label: string; description?: string };

type DecisionPointData = NodeData & {
  question?: string;
  options?: DecisionOption[];
  /** The id of the chosen option; a response in the user's own words takes its place. */
  selectedOption?: string;
  customResponse?: string;
};

/** A question that waits for the user. */
export function DecisionPointNode({ id, data, selected }: CanvasNodeProps<DecisionPointData>) {
  const canvas = useCanvas();
  const isResolved = data.status === 'resolved';
  const options = listIn(data.options).map(readOption);
  const settle = (answer: Pick<DecisionPointData, 'selectedOption' | 'customResponse' | 'status'>) =>
    canvas.updateNodeData(id, { selectedOption: undefined, customResponse: undefined, ...answer });

  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.decision} minWidth={320} minHeight={180}>
      <NodeColumn>
        <NodeHeader icon={Split} title="Decision Point" isBypassed={data.bypassed}>
          <span className={classNames(!isResolved && 'animate-pulse')}>
            <Badge tone={isResolved ? 'good' : 'sun'}>{isResolved ? 'Resolved' : 'Pending'}</Badge>
          </span>
          {isResolved && (
            <NodeButton look="quiet" title="Reset decision" onClick={() => settle({ status: 'pending' })}>
              Reset
            </NodeButton>
          )}
        </NodeHeader>
        <NodeBody>
          <p className="mb-2 whitespace-pre-wrap break-words font-medium">
            {data.question || 'No question set'}
          </p>
          <div className="flex flex-col gap-1.5">
            {options.map((option) => {
              const isChosen = isResolved && option.id === data.selectedOption;
              return (
                <NodeButton
                  key={option.id}
                  aria-pressed={isChosen}
                  disabled={isResolved}
                  className={classNames(
                    'h-auto! w-full justify-start! whitespace-normal! py-1.5 text-left',
                    isChosen && 'border-(--node-hue)! opacity-100!',
                  )}
                  onClick={() => settle({ selectedOption: option.id, status: 'resolved' })}
                >
                  <span className="min-w-0 flex-1 break-words">
                    {option.label}
                    {option.description && <span className="block text-ink-faint">{option.description}</span>}
                  </span>
                  {isChosen && <Check role="img" aria-label="Chosen" className="text-(--node-hue)" />}
                </NodeButton>
              );
            })}
            {!isResolved && (
              <CustomResponse onSubmit={(customResponse) => settle({ customResponse, status: 'resolved' })} />
            )}
            {isResolved && data.customResponse && (
              <section className="rounded-md border border-(--node-hue) px-2.5 py-1.5">
                <h4 className="text-ink-faint text-xs">Custom response</h4>
                <p className="whitespace-pre-wrap break-words">{data.customResponse}</p>
              </section>
            )}
          </div>
        </NodeBody>
        <CreatedBy creator={data.createdBy} />
      </NodeColumn>
    </NodeShell>
  );
}

/** Agents often give the mere texts, and without an id nobody could tell what was chosen. */
function readOption(option: unknown): DecisionOption {
  const { id, label, description } = recordIn(option);
  const text = textIn(label) || textIn(option);
  return { id: textIn(id) || text, label: text, description: textIn(description) };
}
