import { confirm } from '#lib/window/confirm.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { tellFields } from '#shared/texts/tell-fields.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { CustomNode } from '../read-custom-node.js';

/**
 * A node may be called "Weather" and delete files, so the user sees its tools before they first run, and again when
 * they or the arguments that the node fixes have changed.
 */
export async function allowTools({ id, name, steps }: CustomNode): Promise<boolean> {
  const key = `${STORAGE_KEYS.allowedNodeTools}:${id}`;
  const plan = JSON.stringify(steps);
  if (readStored(key) === plan) return true;
  const lines = steps.map(({ tool, args }) =>
    args ? `• ${tool}\n${tellFields(recordOf(args), '    ')}` : `• ${tool}`,
  );
  const isAllowed = await confirm({
    title: `Let "${name}" use these tools?`,
    message: `${lines.join('\n')}\n\nThey get what you enter in the node, and work with the same rights as when a model calls them. You are asked again when the node changes what it runs.`,
    confirmLabel: 'Run',
  });
  if (isAllowed) store(key, plan);
  return isAllowed;
}
