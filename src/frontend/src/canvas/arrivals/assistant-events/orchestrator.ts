import { getJson } from '#lib/server/api.js';
import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import { raise, type WindowEvents } from '#lib/window/window-events.js';
import type { SettingsAnswer } from '#shared/application/settings.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { USER } from '#shared/graph/message-author.js';
import { CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import { newThreadId } from '#shared/values/random-id.js';
import { errorMessage, listOf, ownValue, textOf } from '#shared/values/unknown-values.js';
import { _rtAbortMap } from '../../actions/abort-map.js';
import { prepareInput } from '../../actions/branches.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import { SUBMITTERS_BY_PROVIDER } from '../../actions/submitters.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { findAuthor } from '../../streams/message-author.js';
import { STREAM_PROVIDERS, type StreamProvider } from '../../streams/stream-providers.js';
import { turnPrefix } from '../../streams/turn.js';
import { addPlaced, freeId } from './node-changes.js';
import { readMessage } from './read-message.js';

const SAFE_ID = /^[a-zA-Z0-9_-]+$/;

/** The assistant writes a message itself, and several models answer it at once. */
export async function addOrchestratorInput(
  canvas: CanvasOps,
  detail: WindowEvents['kestrelbay:lumora-add-orchestrator-input'],
): Promise<void> {
  const { nodeId, content, providers, label, source } = readMessage(detail);
  if (!content.trim() || providers.length === 0) throw new Error('There is no text, or nobody to answer it.');
  const id = freeId(canvas, SAFE_ID.test(nodeId) ? nodeId : '', 'orch');
  const threadId = newThreadId();
  const node = {
    id,
    type: 'orchestratorInput',
    style: { width: 420, height: 280 },
    data: {
      label: label || 'Orchestrator Input',
      userMessage: content,
      interactionState: 'ready',
      source,
      selectedProviders: providers,
      threadId,
    },
  };
  addPlaced(canvas, node);
  store(STORAGE_KEYS.orchestratorCreated, 'true');
  showToast(`Lumora spawned an Orchestrator → ${providers.join(', ')}`, 3000);
  // The answers are placed by the size of the node.
  await canvas.settle();
  raise('kestrelbay:orchestrator-input-submit', { nodeId: id, content, providers, source, threadId });
}

/**
 * Sends one message to several models side by side. Each answers in a chain of its own. When it is sent again since some have
 * failed, only these are asked: the others would cost once more.
 */
export async function fanOut(
  canvas: CanvasOps,
  actions: ChatActions,
  detail: WindowEvents['kestrelbay:orchestrator-input-submit'],
): Promise<void> {
  const { nodeId, content, providers } = readMessage(detail);
  const isMessage = content.trim() !== '' && providers.length > 0;
  const node = isMessage && prepareInput(canvas, nodeId, content);
  if (!node) {
    console.warn('[orchestrator-fan-out] invalid detail');
    return;
  }
  // The user may have written it, or changed what the assistant wrote.
  const source = findAuthor(node, content);
  const isSentAgain = node.data.userMessage === content;
  const asked = providers.filter((provider) => !(isSentAgain && isAnswered(canvas, node, provider)));
  if (asked.length === 0) {
    canvas.updateNodeData(nodeId, { interactionState: 'sent', label: undefined, error: undefined });
    showToast('The chosen models have this message already.', 2500);
    return;
  }
  canvas.updateNodeData(nodeId, {
    userMessage: content,
    source,
    interactionState: 'processing',
    label: source === USER ? 'Sent by you' : 'Sent by Lumora',
    // What was lost of an earlier try would come beside the new answer.
    openTurns: listTurns(node).filter((id) => _rtAbortMap.has(id) || !isOfAny(id, node, asked)),
  });
  const localModel = asked.includes('local') ? await findLocalModel() : '';

  const skipped: string[] = [];
  const dispatched = asked.filter((provider) => {
    const submitter = ownValue(SUBMITTERS_BY_PROVIDER, provider);
    const isMissingModel = provider === 'local' && !localModel;
    if (!submitter) skipped.push(`${provider} (no handler registered)`);
    else if (isMissingModel) skipped.push('local (no local model in settings)');
    else if (provider === 'local') actions.submitLocalChatStream(content, nodeId, localModel);
    else actions[submitter](content, nodeId);
    return submitter && !isMissingModel;
  });

  if (dispatched.length === 0) {
    canvas.updateNodeData(nodeId, { interactionState: 'ready', label: 'Orchestrator Input' });
  }
  if (skipped.length === 0) showToast(`Fanned out to ${dispatched.join(', ')}`, 2500);
  else {
    const count = `${dispatched.length}/${asked.length}`;
    showToast(`Fan-out: ${count} dispatched — skipped: ${skipped.join('; ')}`, 5000);
  }
}

/** Whether the model has answered the message that stands there, or is about to. */
function isAnswered(canvas: CanvasOps, node: CanvasNode, provider: string): boolean {
  if (listTurns(node).some((id) => _rtAbortMap.has(id) && isOfAny(id, node, [provider]))) return true;
  // Answers to an earlier message may bear the node's name, but hang on a copy of it.
  const turns = canvas
    .getEdges()
    .filter(({ source }) => source === node.id)
    .map(({ target }) => textOf(canvas.getNode(target)?.data.turnId))
    .filter((id) => isOfAny(id, node, [provider]));
  const isEnd = ({ type = '', data }: CanvasNode) =>
    CHAT_RESPONSE_TYPES.has(type) && data.streamStatus === 'complete' && turns.includes(textOf(data.turnId));
  return canvas.getNodes().some(isEnd);
}

const listTurns = ({ data }: CanvasNode) => listOf(data.openTurns).map(textOf);

/** Whether it is a turn in which one of these models answers the node. */
function isOfAny(turnId: string, { id }: CanvasNode, providers: readonly string[]): boolean {
  return providers
    .flatMap((name) => ownValue<StreamProvider>(STREAM_PROVIDERS, name) ?? [])
    .some((provider) => turnId.startsWith(turnPrefix(id, provider)));
}

async function findLocalModel(): Promise<string> {
  try {
    const { localBaseModel = '' } = await getJson<SettingsAnswer>('/api/settings');
    return localBaseModel;
  } catch (error) {
    console.warn(`[orchestrator-fan-out] The local model is not known: ${errorMessage(error)}`);
    return '';
  }
}
