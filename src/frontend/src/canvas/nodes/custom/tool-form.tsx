/*
 * Draws the form of a custom node's tool and runs the tool. A click goes through `attempts` to
 * `run`, which checks the entries, asks for permission and then, inside `runTurn`, calls
 * `runTool`. That one executes the tool and raises window events, which carry the outcome to the
 * node and onwards. `running` holds the abort controller that `run` and the Stop button share.
 */
import { useRef, useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Notice } from '#lib/ui/notice.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { readStored, STORAGE_KEYS } from '#lib/window/storage.js';
import { raise } from '#lib/window/window-events.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { Fold } from '../kit/fold.js';
import { InlineSpinner } from '../kit/inline-spinner.js';
import { NodeButton } from '../kit/node-button.js';
import { PlainValue } from '../kit/plain-value.js';
import { CustomNodeInputField } from './custom-node-input-field.js';
import type { CustomNode, InputField } from './read-custom-node.js';
import { allowTools } from './run/allow-tools.js';
import { executeMappedTool, startValues, toToolArgs } from './run/execute-mapped-tool.js';

type ToolFormProps = {
  id: string;
  node: CustomNode;
  fields: InputField[];
  /** The form is drawn anew whenever its user comes back to it. */
  lastArgs: JsonRecord;
  /**
   * Without one, the project that was last used, as found in storage, is taken.
   */
  projectId?: string;
  gatherUpstream?: () => string;
  /** Of the canvas; missing where the node stands on none. */
  runTurn?: CanvasOps['runTurn'];
};

/** Runs the node's tool with what the user enters. The result goes into the node and on to those that it leads to. */
export function ToolForm({
  id,
  node,
  fields,
  lastArgs,
  projectId,
  gatherUpstream = () => '',
  runTurn = (turn) => turn(),
}: ToolFormProps) {
  const form = useForm({ name: `node-tool/${id}`, stored: startValues(fields, lastArgs) });
  const { values } = form;
  const [error, setError] = useState<string | null>(null);
  const attempts = useAttempts(setError);
  const isRunning = attempts.isRunning();
  const running = useRef<AbortController>(null);
  // Worked out only when the form is first drawn, as a preview; each run replaces it with the text
  // that it really sends.
  const [upstream, setUpstream] = useState(() => (node.readsUpstream ? gatherUpstream() : ''));

  async function run(): Promise<void> {
    const toolName = node.tool;
    // This holds for long work too, although its steps come from the manifest's `execution` and
    // not from the mapping.
    if (!toolName) throw new Error('This custom node has no enabled tool mapping.');
    // Comes before the question, so that nobody is asked to permit a run that cannot start.
    const toolArgs = toToolArgs(fields, values);
    const abort = new AbortController();
    // Set before the first wait, so that Stop reaches this run and not an earlier one.
    running.current = abort;
    // A refusal is no failure: the run ends quietly and the node's data stays as it was.
    if (!(await allowTools(node))) return;
    // The user may leave the canvas before the tool is done.
    await runTurn(() => runTool(toolName, toolArgs, abort.signal));
  }

  async function runTool(toolName: string, toolArgs: JsonRecord, signal: AbortSignal): Promise<void> {
    // The nodes before this one may have changed since it was shown.
    const context = node.readsUpstream ? gatherUpstream() : undefined;
    setUpstream(context ?? '');
    try {
      const toolResult = await executeMappedTool(node, {
        toolArgs,
        projectId: projectId || readStored(STORAGE_KEYS.lastProjectId) || undefined,
        upstream: context,
        signal,
      });
      // `errorDetails` is named although it is undefined, to replace the message that an earlier
      // failure has put there.
      const updates = { status: 'success', toolName, toolArgs, toolResult, errorDetails: undefined };
      // The outcome goes out as events of the window and not as state of this form, which may be
      // gone by now.
      raise('kestrelbay:update-node', { nodeId: id, updates });
      raise('kestrelbay:tool-result', { nodeId: id, ...updates });
      raise('kestrelbay:push-downstream', { sourceNodeId: id, result: toolResult, toolName });
      // The node keeps them now.
      form.settle();
    } catch (error) {
      // Work that the user has stopped did not fail, so the node is not marked with an error.
      if (isStopped(error)) throw error;
      const updates = { status: 'error', errorDetails: errorMessage(error) };
      raise('kestrelbay:update-node', { nodeId: id, updates });
      // Thrown on after the node has been marked, so that `attempts` learns of the failure as
      // well.
      throw error;
    }
  }

  return (
    <>
      {fields.map((field) => (
        <CustomNodeInputField
          key={field.name}
          field={field}
          value={values[field.name]}
          onChange={(value) => form.change({ [field.name]: value })}
        />
      ))}
      {error && <Notice tone="bad">{error}</Notice>}
      <NodeButton
        look="filled"
        disabled={isRunning}
        onClick={() => attempts.attempt({ otherwise: 'The tool failed' }, run)}
      >
        {isRunning && <InlineSpinner />}
        {isRunning ? 'Executing tool…' : 'Execute mapped tool'}
      </NodeButton>
      <StopButton
        className="nodrag"
        errand={{
          isRunning: isRunning && node.isLongRunning,
          isStopping: false,
          // Only gives the signal; the form counts as running until the aborted call has come to
          // its end. Tools that answer in a single call get no signal, which is why the button is
          // kept to long work.
          async stop() {
            running.current?.abort();
            return true;
          },
        }}
      />
      {upstream && (
        <Fold title={() => 'Upstream context'}>
          <PlainValue value={upstream} />
        </Fold>
      )}
    </>
  );
}
