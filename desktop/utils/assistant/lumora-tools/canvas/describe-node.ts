import { restoreCode } from '#shared/graph/moved-code.js';
import { previewNode } from '#shared/graph/preview-node.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { GraphNode } from './find-graph.js';

const PREVIEW_LIMIT = 200;
const MAX_TOOL_RESULT_LENGTH = 4000;

export function summarizeNode({ id, type, x = 0, y = 0, data }: GraphNode) {
  return {
    id,
    type,
    label: textOrNull(data.label),
    preview: previewNode(data, PREVIEW_LIMIT),
    source: textOrNull(data.source),
    streamStatus: textOrNull(data.streamStatus),
    positionX: x,
    positionY: y,
  };
}

/** What a field of the wrong kind holds is left out, like one that is missing. */
export function describeNode({ id, type, x, y = 0, data }: GraphNode) {
  const { selectedProviders, toolArgs, toolResult } = data;
  return {
    nodeId: id,
    type,
    label: textOrNull(data.label),
    source: textOrNull(data.source),
    ...pickTexts(data, ['userMessage', 'interactionState']),
    ...(Array.isArray(selectedProviders) && { selectedProviders }),
    ...(typeof data.content === 'string' && { content: restoreCode(data.content, data) }),
    ...pickTexts(data, ['streamStatus', 'toolName']),
    ...((isRecord(toolArgs) || Array.isArray(toolArgs)) && { toolArgs }),
    ...(typeof toolResult === 'string' && { toolResult: cutText(toolResult, MAX_TOOL_RESULT_LENGTH) }),
    ...(typeof data.status === 'string' && { toolStatus: data.status }),
    ...pickTexts(data, ['filePath', 'fileName', 'mimeType']),
    ...(x !== undefined && { position: { x, y } }),
    ...(type === 'decisionPoint' && describeDecision(data)),
  };
}

/** The assistant leaves choices to the user, and has to learn what they chose. */
function describeDecision({ question, options, selectedOption, customResponse }: JsonRecord) {
  const choices = listOf(options).map(recordOf);
  const chosen = choices.find(({ id }) => id === selectedOption && id !== undefined);
  return {
    question: textOf(question),
    options: choices.map(({ label }) => textOf(label)),
    answer: textOf(chosen?.label) || textOf(customResponse) || null,
  };
}

export function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

function pickTexts(data: JsonRecord, names: string[]): JsonRecord {
  return Object.fromEntries(
    names.flatMap((name) => (typeof data[name] === 'string' ? [[name, data[name]]] : [])),
  );
}
