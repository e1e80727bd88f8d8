/*
 * Puts a question to the user and stores the answer in the node's data. While the decision is
 * pending, the body shows either the choices or, with the editor open, a form for the question and
 * its options. Answers come back through settle and edits through save, and both write with
 * updateNodeData. Once resolved, the decision can only be reset from the header, which opens it
 * again.
 */
import { Pencil, Split } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { classNames } from '#lib/ui/class-names.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';
import { NodeShell } from '../../kit/node-shell.js';
import { useNodeEditor } from '../../kit/use-node-editor.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { CreatedBy } from '../created-by.js';
import { OutlineForm } from '../outline-form.js';
import { type DecisionAnswer, DecisionChoices } from './decision-choices.js';
import { type DecisionPointData, keepOptions, readOptions } from './decision-data.js';

/** A question that waits for the user. The models after it are told the answer. */
export function DecisionPointNode({ id, data, selected }: CanvasNodeProps<DecisionPointData>) {
  const canvas = useCanvas();
  const editor = useNodeEditor(id, 'outline');
  const isResolved = data.status === 'resolved';
  // An editor that is still open gives way to the choices as soon as the decision is resolved.
  const isEditing = editor.isOpen && !isResolved;
  // The answer is spread over two cleared fields, so an old choice cannot stand beside a new one:
  // a custom response leaves selectedOption undefined. Reset passes just a status and thereby
  // clears both.
  const settle = (answer: DecisionAnswer) =>
    canvas.updateNodeData(id, { selectedOption: undefined, customResponse: undefined, ...answer });

  // Options are matched by label: if 'A' and 'B' become 'A' and 'C', 'A' keeps its id and 'C' gets
  // a new one. A repeated label is stored once.
  function save(question: string, labels: string[]): void {
    canvas.updateNodeData(id, { question, options: keepOptions(data, labels) });
  }

  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.decision} minWidth={320} minHeight={180}>
      <NodeColumn>
        <NodeHeader icon={Split} title="Decision Point" isBypassed={data.bypassed}>
          <span className={classNames(!isResolved && 'animate-beckon')}>
            <Badge tone={isResolved ? 'good' : 'sun'}>{isResolved ? 'Resolved' : 'Pending'}</Badge>
          </span>
          {isResolved ? (
            <NodeButton look="quiet" title="Reset decision" onClick={() => settle({ status: 'pending' })}>
              Reset
            </NodeButton>
          ) : (
            <NodeIconButton icon={Pencil} label="Edit question and options" onClick={editor.open} />
          )}
        </NodeHeader>
        <NodeBody>
          {isEditing ? (
            <OutlineForm
              name={editor.name}
              headingLabel="Question"
              heading={data.question ?? ''}
              itemsLabel="One option per line"
              items={readOptions(data).map(({ label }) => label)}
              onSave={save}
              onClose={editor.close}
            />
          ) : (
            <DecisionChoices nodeId={id} data={data} onSettle={settle} />
          )}
        </NodeBody>
        <CreatedBy creator={data.createdBy} />
      </NodeColumn>
    </NodeShell>
  );
}
