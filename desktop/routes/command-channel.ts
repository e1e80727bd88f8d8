/*
 * Connects agents that give commands with the windows that carry them out. Windows listen on one
 * of two open streams. A command passes the consent guard, goes to a canvas and keeps its sender
 * waiting until a result with the same id is posted or the time is up. Requests to switch the view
 * or project go to the listeners without waiting, and the answer tells how many were reached. The
 * one channel made here holds the connections and the pending commands for all routes.
 */
import { Router } from 'express';
import { VIEW_IDS } from '#shared/application/view-ids.js';
import type { FlowsSubView } from '#shared/lumora/command-channel.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { disabledExecutionResult } from '../config/v1-execution-policy.js';
import type { RouteContext } from '../server/route-context.js';
import { COMMAND_TIMEOUT, createCommandChannel } from '../utils/agents/command-channel/command-channel.js';
import { createCommandGuard } from '../utils/agents/command-channel/command-consent.js';
import { createToldCanvas } from '../utils/agents/command-channel/told-canvas.js';
import { Refusal } from '../utils/system/http/refusal.js';

const NO_CANVAS = 'No frontend connected. The user must have Kestrelbay open with the Flows view active.';
const SUGGESTION = 'Use kestrelbay_switch_view to navigate to flows, or ask the user to open the app.';

/** Agents know the context screen by its older name, too. */
const VIEWS: ReadonlySet<string> = new Set([...VIEW_IDS, 'memory']);

export function createCommandChannelRoutes({
  clock,
  memoryManager,
  windowTopics,
  userConsent,
}: Pick<RouteContext, 'clock' | 'memoryManager' | 'windowTopics' | 'userConsent'>) {
  const channel = createCommandChannel({ clock, windowTopics });
  // The guard and the execution take the same channel, so that a result posted below reaches
  // whichever of them is waiting for it.
  const execute = createToldCanvas(channel, memoryManager);
  const findRefusal = createCommandGuard(channel, userConsent);
  const router = Router();

  router.get('/command-channel/subscribe', (_req, res) => channel.subscribe(res));
  router.get('/command-channel/view-subscribe', (_req, res) => channel.subscribeToViews(res));

  router.post('/command-channel/execute', async ({ body }, res) => {
    const [commandId, action] = [textOf(body?.commandId), textOf(body?.action)];
    if (!commandId || !action) throw new Refusal(400, 'Missing commandId or action');

    // Asked before the command is sent, so that a declined one never reaches the canvas. The body
    // can be read without a check from here on, since an id and an action were found in it.
    const refusal = await findRefusal(action, body.params);
    // A refusal is sent as a normal answer with success false, in the form of a command that
    // failed, and not as an HTTP error.
    if (refusal) return void res.json({ success: false, error: refusal });
    // Gives either the canvas's answer or a word for why there is none. Each word is turned into a
    // status of its own below, and whatever is left is sent on as it is.
    const answer = await execute(commandId, action, body.params);
    if (answer === 'nobody-there') throw new Refusal(503, NO_CANVAS, { suggestion: SUGGESTION });
    if (answer === 'nobody-left') throw new Refusal(503, 'No active frontend connection available');
    if (answer === 'already-pending') throw new Refusal(409, 'A command with that ID is still pending');
    // The timeout is in milliseconds and told in seconds: 30000 becomes "30s".
    if (answer === 'timed-out') {
      const error = `Command "${action}" timed out after ${COMMAND_TIMEOUT / 1000}s`;
      throw new Refusal(500, error, { success: false });
    }
    res.json(answer);
  });

  router.post('/command-channel/result', ({ body }, res) => {
    const commandId = requireText(body, 'commandId');
    const { success, result, error } = body;
    // Only a literal true counts as success; 1 or "true" is passed on as a failure. The channel
    // takes no result for an id that is not waiting, be it unknown, already answered or timed out.
    if (!channel.acceptResult({ commandId, success: success === true, result, error: textOf(error) })) {
      throw new Refusal(404, 'No pending command with that ID (may have timed out)');
    }
    res.json({ acknowledged: true });
  });

  router.post('/command-channel/switch-view', ({ body }, res) => {
    const view = requireText(body, 'view');
    // Checked before anything is sent, so that an unknown name moves no window.
    if (!VIEWS.has(view)) {
      throw new Refusal(404, `There is no screen "${view}". There are: ${VIEW_IDS.join(', ')}`);
    }
    const { subView } = body;
    // The screen comes first and its part second, so listeners get the messages in the order in
    // which they have to act. A part that is not known, or belongs to another screen, is not sent
    // on, and the switch still succeeds.
    const clientsNotified = channel.switchView(view);
    if (view === 'flows' && isFlowsSubView(subView)) {
      channel.broadcast({ type: 'switch-flows-subview', subView });
    }
    res.json({ success: true, view, subView: subView ?? null, clientsNotified });
  });

  router.post('/command-channel/switch-flows-subview', ({ body }, res) => {
    const subView: unknown = body?.subView;
    // Here the part is the whole request, so an unknown one is refused and not passed over.
    if (!isFlowsSubView(subView)) {
      throw new Refusal(400, 'Missing or invalid subView (must be "flows" or "chat")');
    }
    const clientsNotified = channel.broadcast({ type: 'switch-flows-subview', subView });
    res.json({ success: true, subView, clientsNotified });
  });

  router.post('/command-channel/select-project', ({ body }, res) => {
    const projectId = requireText(body, 'projectId');
    const clientsNotified = channel.broadcast({ type: 'select-project', projectId });
    res.json({ success: true, projectId, clientsNotified });
  });

  router.post('/command-channel/report-view', ({ body }, res) => {
    // Comes from a window and tells what is on screen, which may differ from the view last asked
    // for.
    channel.reportView(requireText(body, 'view'));
    res.json({ acknowledged: true });
  });

  // The void drops what res.json returns, so that the handler itself returns nothing.
  router.get('/command-channel/current-view', (_req, res) => void res.json(channel.describeView()));
  router.get('/command-channel/status', (_req, res) => void res.json(channel.describeStatus()));

  // Runs nothing: the request is not even looked at, and the answer is the same each time.
  router.post('/command-channel/shell-execute', (_req, res) => {
    res.json(disabledExecutionResult('commandShell'));
  });

  return router;
}

/**
 * Missing and empty count alike: both {} and a view of "" end in a 400 with "Missing view". What
 * comes back is therefore never empty.
 */
function requireText(body: unknown, name: string): string {
  const text = textOf(recordOf(body)[name]);
  if (!text) throw new Refusal(400, `Missing ${name}`);
  return text;
}

/**
 * Also narrows the type, so that the value can go into a broadcast without a cast.
 */
function isFlowsSubView(value: unknown): value is FlowsSubView {
  return value === 'flows' || value === 'chat';
}
