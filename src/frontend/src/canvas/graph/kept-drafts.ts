import { forget, readStored, STORAGE_KEYS, store, storedKeys } from '#lib/window/storage.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';

/** What was typed but not sent, for when the user comes back to the canvas. */
export function readDraft(graphId: string, nodeId: string): string | null {
  return readStored(graphKey(graphId) + nodeId);
}

/** What stands in the text box of an input node: a draft, a message that could not be sent, or what others put there. */
export function readTextBox(graphId: string, node: CanvasNode): string {
  return readDraft(graphId, node.id) ?? readGivenText(node);
}

/** The same without what the user has changed in it. */
export function readGivenText({ data }: CanvasNode): string {
  const isReady = (data.interactionState ?? 'ready') === 'ready';
  return (isReady && textOf(data.userMessage)) || textOf(data.inputText);
}

/** An empty draft is none. */
export function keepDraft(graphId: string, nodeId: string, draft: string): void {
  const key = graphKey(graphId) + nodeId;
  if (draft) store(key, draft);
  else forget(key);
}

/** What was typed while something else was sent from there waits in the next input node. */
export function passDraftOn(graphId: string, nodeId: string, nextNodeId: string): void {
  const draft = readDraft(graphId, nodeId);
  if (!draft) return;
  keepDraft(graphId, nextNodeId, draft);
  keepDraft(graphId, nodeId, '');
}

export function forgetDrafts(graphId: string): void {
  for (const key of storedKeys()) if (key.startsWith(graphKey(graphId))) forget(key);
}

/** Every new graph has the same first node. */
function graphKey(graphId: string): string {
  return `${STORAGE_KEYS.draft}${graphId}/`;
}
