/*
 * Decides for each canvas action whether the user must agree before another program has it carried
 * out. The guard looks up the action in a table and hands the entry on, with the parameters and a
 * way to look at the canvas. Entries that depend on what is there now first read the node or the
 * graph over the same command channel, and null from them means that there is nothing to ask.
 */
import { randomUUID } from 'node:crypto';
import { fieldsForText } from '#shared/graph/given-text.js';
import { isProgramText } from '#shared/graph/program-texts.js';
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import type { CanvasAction } from '#shared/lumora/command-channel.js';
import { type JsonRecord, listOf, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { NeedsYes } from '../../tools/consent/ask-first.js';
import { askToRewrite } from '../../tools/consent/ask-to-rewrite.js';
import { askToRemoveNode, CLEAR_CANVAS } from '../../tools/consent/canvas-questions.js';
import { findRefusalForProgram } from '../../tools/consent/program-consent.js';
import type { UserConsent } from '../../tools/consent/user-consent.js';
import type { createCommandChannel } from './command-channel.js';

/** What the canvas answers. Empty where something is wrong with the command, which it will say itself. */
type Look = (action: CanvasAction, params?: JsonRecord) => Promise<JsonRecord>;

/** Whether the user is asked before another program has the canvas do this. */
const COMMANDS: Record<CanvasAction, NeedsYes<Look>> = {
  'get-graph-state': false,
  'get-node-data': false,
  'find-response-node': false,
  'add-node': false,
  'set-node-content': askToWriteInto,
  'update-node-data': askToWriteInto,
  'submit-chat': false,
  'connect-nodes': ({ autoForward }) => (autoForward ? FORWARD : null),
  'toggle-edge-auto-forward': askToForward,
  'move-node': false,
  'layout-graph': false,
  'remove-node': async ({ nodeId }, look) => {
    // After a failed look there is no type, so no question is put about a node that was not found.
    const { type, data } = await look('get-node-data', { nodeId });
    return type ? askToRemoveNode(recordOf(data)) : null;
  },
  // Nobody has written into them.
  'remove-orphan-inputs': false,
  'clear-canvas': () => CLEAR_CANVAS,
  // It only presses a button, which no script has.
  'run-script': false,
};

/**
 * May stand below the table because the entries read it only when they are called. Named there
 * directly as a value, it would throw while the module loads.
 */
const FORWARD: ConsentQuestion = {
  title: 'Send answers on by themselves?',
  message:
    'A connection on the canvas would hand each finished answer to the next model, without you. Every one of them is paid for.',
  confirmLabel: 'Send them on',
};

/** Answers what to tell another program when its command must not be carried out. */
export function createCommandGuard(
  { execute }: Pick<ReturnType<typeof createCommandChannel>, 'execute'>,
  userConsent: Pick<UserConsent, 'ask'>,
) {
  // Calls the channel directly, so looking never raises a question itself. Each look has an id of
  // its own, since the channel turns away one that is still pending.
  const look: Look = async (action, params = {}) => {
    const answer = recordOf(await execute(randomUUID(), action, params));
    return recordOf(answer.success === true && answer.result);
  };

  // Any string can come in as the action, and one without an entry counts as false, like those
  // that ask nothing.
  return (action: string, params: unknown): Promise<string | undefined> =>
    // The canvas knows no others.
    findRefusalForProgram(userConsent, ownValue(COMMANDS, action) ?? false, recordOf(params), look);
}

async function askToWriteInto(
  { nodeId, text, data }: JsonRecord,
  look: Look,
): Promise<ConsentQuestion | null> {
  const node = await look('get-node-data', { nodeId });
  const [type, known] = [textOf(node.type), recordOf(node.data)];
  // An empty string counts as text too, so emptying a node is also compared with what it holds.
  const changes = Object.entries(typeof text === 'string' ? fieldsForText(type, text) : recordOf(data));
  // With data { content: 'B' } on a node that holds 'A', the pair is before 'A' and after 'B'. A
  // field that the node lacks has undefined before.
  return askToRewrite(
    known.label ? `what “${textOf(known.label)}” says on the canvas` : 'a text on the canvas',
    changes
      .filter(([name]) => !isProgramText(known, name))
      .map(([name, after]) => ({ before: known[name], after })),
  );
}

async function askToForward({ edgeId }: JsonRecord, look: Look): Promise<ConsentQuestion | null> {
  const { edges } = await look('get-graph-state');
  const edge = listOf(edges)
    .map(recordOf)
    .find(({ id }) => id === edgeId);
  // An unknown id and an edge that already forwards both give null.
  return edge && recordOf(edge.data).autoForward !== true ? FORWARD : null;
}
