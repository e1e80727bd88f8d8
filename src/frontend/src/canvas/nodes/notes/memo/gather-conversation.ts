import type { NodeData } from '../../../../../../shared/graph/graph-records.js';
import { restoreCode } from '../../../../../../shared/graph/moved-code.js';
import { ownValue } from '../../../../../../shared/unknown-values.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { textIn } from '../../../graph/node-fields.js';
import { collectConnectedNodeIds } from '../../../history/connected-nodes.js';
import { sortByConversation } from '../../../history/order-turns.js';
import { formatFileSize } from '../../kit/marks/amounts.js';

const userTurn = ({ userMessage }: NodeData) => speak('User', userMessage);
const answerOf = (speaker: string) => (data: NodeData) =>
  speak('Assistant', restoreCode(textIn(data.content), data), speaker);

const IMAGES_HEADING = '**Visual Context:** The following images were referenced in this conversation:';

/** Other nodes are no part of what a memo sums up. */
const TURNS: Record<string, (data: NodeData) => string> = {
  lumoraInput: userTurn,
  enhancedLumoraInput: userTurn,
  claudeInput: userTurn,
  gptInput: userTurn,
  geminiInput: userTurn,
  lumoraResponse: answerOf(''),
  enhancedLumoraResponse: answerOf(''),
  claudeResponse: answerOf('[Claude] '),
  gptResponse: answerOf('[GPT] '),
  geminiResponse: answerOf('[Gemini] '),
};

/** The turns of the conversation that leads to a node in their order, then its pictures. */
export function gatherConversation(
  canvas: Pick<CanvasOps, 'getNode' | 'getNodes' | 'getEdges'>,
  nodeId: string,
): string[] {
  const nodes = collectConnectedNodeIds(canvas, nodeId)
    .filter((id) => id !== nodeId)
    .flatMap((id) => canvas.getNode(id) ?? []);
  const upstream = sortByConversation(nodes, canvas.getEdges());
  const turns = upstream.map(({ type = '', data }) => ownValue(TURNS, type)?.(data) ?? '');
  const images = upstream
    .filter(({ type, data }) => type === 'imageContext' && data.fileName)
    .map(({ data }) => `- ${describeImage(data)}`);
  const pictures = images.length > 0 ? speak('User', [IMAGES_HEADING, ...images].join('\n')) : '';
  return [...turns, pictures].filter(Boolean);
}

function speak(role: string, text: unknown, speaker = ''): string {
  return textIn(text) && `${role}: ${speaker}${text}`;
}

function describeImage({ fileName, filePath, fileSize }: NodeData): string {
  const path = filePath ? ` (${filePath})` : '';
  const size = typeof fileSize === 'number' && fileSize ? ` - ${formatFileSize(fileSize)}` : '';
  return `Image: ${fileName}${path}${size}`;
}
