import { listIn, recordIn, textIn } from '../../graph/node-fields.js';

/** A message of the assistant and the models it is for; what a model leaves out or gets wrong is empty. */
export function readMessage(detail: unknown) {
  const { nodeId, content, providers, label, source } = recordIn(detail);
  return {
    nodeId: textIn(nodeId),
    content: textIn(content),
    providers: listIn(providers).map(textIn).filter(Boolean),
    label: textIn(label),
    source: textIn(source) || 'lumora-orchestrator',
  };
}
