/*
 * Shows a list of steps to be handed over and leads the work through its states. While it is
 * pending, the title and steps can be edited by hand or written by a model through useRecap, whose
 * result is stored by the take function of HANDOFF. From Start on, HandoffProgress offers what the
 * present state allows and reports changes back through change. Reset returns to pending, where
 * editing and generating are possible again.
 */
import { Hand, Pencil } from 'lucide-react';
import { classNames } from '#lib/ui/class-names.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { confirm } from '#lib/window/confirm.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { StatusBadge } from '../../kit/marks/status-badge.js';
import { HANDOFF_STATUS_STYLES } from '../../kit/marks/work-status.js';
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
import { RecapProblem } from '../recap/recap-problem.js';
import { useRecap } from '../recap/use-recap.js';
import { type HandoffData, readInstructions } from './handoff-data.js';
import { HandoffProgress } from './handoff-progress.js';
import { HANDOFF } from './write-handoff.js';

/** Work that is left to whoever goes on, step by step: the user, or the models after it. */
export function HandoffNode({ id, data, selected }: CanvasNodeProps<HandoffData>) {
  const canvas = useCanvas();
  const { problem, writing, write } = useRecap(id, HANDOFF);
  const editor = useNodeEditor(id, 'outline');
  // The default covers a status that is absent, not one that is unknown: the latter is not
  // pending, so the header offers Reset for it.
  const { status = 'pending' } = data;
  const isPending = status === 'pending';
  // Read anew in each render, since the stored steps may be a list or one text. What the form and
  // the list show is the result as separate steps.
  const instructions = readInstructions(data);
  // The outline form, Reset and HandoffProgress all store through this. Steps written by a model
  // take another way, through takeHandoff.
  const change = (fields: Partial<HandoffData>) => canvas.updateNodeData(id, fields);
  // Asks first only if there are steps that would be replaced; with an empty list writing starts
  // at once. Declining leaves everything as it was.
  const generate = async () => {
    const isWanted =
      instructions.length === 0 ||
      (await confirm({
        title: 'Write the steps anew?',
        message: 'Those that a model writes take the place of the present ones.',
        confirmLabel: 'Generate',
      }));
    if (isWanted) write();
  };
  // What belongs to one run of the work. Reset names these fields as undefined so that an old
  // reason, time or note does not turn up in the next run, while the title and steps remain.
  const startOver = { blockedReason: undefined, completedAt: undefined, notes: undefined };

  // The form needs both an open editor and a pending status, so starting the work hides it. In the
  // other states the steps stay in view above the progress, and the hint about missing steps is
  // left out.
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.handoff}
      minWidth={320}
      minHeight={200}
      isStreaming={writing.isRunning}
    >
      <NodeColumn>
        <NodeHeader icon={Hand} title={data.title || 'Handoff'} isBypassed={data.bypassed}>
          <span className={classNames(isPending && 'animate-beckon')}>
            <StatusBadge styles={HANDOFF_STATUS_STYLES} status={status} />
          </span>
          {isPending ? (
            <>
              <NodeIconButton icon={Pencil} label="Edit title and steps" onClick={editor.open} />
              <StopButton errand={writing} className="nodrag" />
              <NodeButton disabled={writing.isRunning} onClick={() => void generate()}>
                {writing.isRunning ? 'Generating...' : 'Generate'}
              </NodeButton>
            </>
          ) : (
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
          <RecapProblem problem={problem} />
          {editor.isOpen && isPending ? (
            <OutlineForm
              name={editor.name}
              headingLabel="Title"
              heading={data.title ?? ''}
              itemsLabel="One step per line"
              items={instructions}
              onSave={(title, steps) => change({ title, instructions: steps })}
              onClose={editor.close}
            />
          ) : (
            <>
              {instructions.length === 0 && isPending && (
                <p className="mb-3 text-ink-faint">
                  No steps yet. Write them yourself, or click Generate for what the conversation leaves to do.
                </p>
              )}
              <ol className="mb-3 ml-5 flex list-decimal flex-col gap-1 empty:hidden">
                {instructions.map((instruction, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: steps may repeat
                  <li key={index} className="whitespace-pre-wrap break-words">
                    {instruction}
                  </li>
                ))}
              </ol>
              <HandoffProgress nodeId={id} data={data} status={status} onChange={change} />
            </>
          )}
        </NodeBody>
        <CreatedBy creator={data.createdBy} />
      </NodeColumn>
    </NodeShell>
  );
}
