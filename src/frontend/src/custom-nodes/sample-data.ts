import type { RuntimeData } from '../canvas/nodes/custom/custom-node-runtime.js';
import type { CustomNode } from '../canvas/nodes/custom/read-custom-node.js';

const SAMPLE_RESULT = {
  result: 'This is sample tool result data. Your custom node will display actual tool results here.',
  data: { example: 'value', nested: { property: 'test' } },
};

/** What a node shows where no tool has run: a result that came with it, or a made-up one. */
export function createSampleData(node: CustomNode): RuntimeData {
  return {
    label: node.name,
    toolName: Object.keys(node.toolMapping)[0] ?? 'sample-tool',
    toolArgs: { example: 'parameter' },
    toolResult: node.manifest.exampleResult ?? SAMPLE_RESULT,
    status: 'success',
  };
}
