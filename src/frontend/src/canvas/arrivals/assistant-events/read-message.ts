import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** A message of the assistant and the models it is for; what a model leaves out or gets wrong is empty. */
export function readMessage(detail: unknown) {
  const { nodeId, content, providers, label, source } = recordOf(detail);
  return {
    nodeId: textOf(nodeId),
    content: textOf(content),
    providers: listOf(providers).map(textOf).filter(Boolean),
    label: textOf(label),
    source: textOf(source) || 'lumora-orchestrator',
  };
}
