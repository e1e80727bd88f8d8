import type { CanvasEdge, CanvasNode } from '../../../../shared/graph/graph-records.js';
import { restoreCode } from '../../../../shared/graph/moved-code.js';
import {
  CHAT_INPUT_TYPES,
  CHAT_RESPONSE_TYPES,
  CONTEXT_NODE_TYPES,
  IMAGE_NODE_TYPES,
} from '../../../../shared/graph/node-families.js';
import { readWorkspaceFile } from '../files/workspace-files.js';
import { listIn, recordIn, textIn } from '../graph/node-fields.js';
import { collectUpstreamIds } from '../history/connected-nodes.js';
import { fileNameOf } from '../history/file-facts.js';
import { imageMediaType } from '../history/image-media-type.js';
import { sortByConversation } from '../history/order-turns.js';
import {
  assistantMessage,
  type MessagePart,
  type ProviderMessage,
  userMessage,
} from '../history/provider-message.js';
import { describeWork } from '../history/work-text.js';
import { describeContext } from './context-texts.js';
import { downscaleImageForModel } from './downscale-image.js';

/**
 * What the classic chat sends with a new message: everything that leads to the target node, in its order. Never
 * fails: an image that cannot be read is left out.
 */
export async function buildChatHistoryFromGraph(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  targetNodeId: string,
  prompt: string,
): Promise<ProviderMessage[]> {
  const upstreamIds = collectUpstreamIds(edges, targetNodeId);
  const upstream = sortByConversation(
    nodes.filter(({ id, data }) => upstreamIds.has(id) && id !== targetNodeId && !data.bypassed),
    edges,
  );
  const nodesOf = (types: ReadonlySet<string>) => upstream.filter(({ type = '' }) => types.has(type));

  return [
    ...nodesOf(CONTEXT_NODE_TYPES)
      .map(describeContext)
      .filter((text) => text.trim())
      .map(userMessage),
    ...(await attachImages(nodesOf(IMAGE_NODE_TYPES))),
    ...upstream.flatMap(readTurn),
    userMessage(prompt),
  ];
}

function readTurn(node: CanvasNode): ProviderMessage[] {
  const { type = '', data } = node;
  if (CHAT_INPUT_TYPES.has(type)) {
    const text = textIn(data.userMessage);
    return text ? [userMessage(text)] : [];
  }
  if (!CHAT_RESPONSE_TYPES.has(type)) return [describeWork(node)].filter(Boolean).map(userMessage);
  const segments = listIn(data.segments).map((segment) => textIn(recordIn(segment).content));
  const text = textIn(data.content) || segments.filter(Boolean).join('\n\n');
  return text.trim() ? [assistantMessage(restoreCode(text, data))] : [];
}

async function attachImages(nodes: CanvasNode[]): Promise<ProviderMessage[]> {
  const images: MessagePart[] = [];
  const names: string[] = [];
  for (const { data } of nodes) {
    const fileName = fileNameOf(data);
    const content = await readImage(textIn(data.filePath), data.projectId);
    if (!content) continue;
    const { base64, mimeType } = await downscaleImageForModel(content, imageMediaType(fileName));
    images.push({ type: 'image', source: { type: 'base64', media_type: mimeType, data: base64 } });
    names.push(`## Attached Image: ${fileName}`);
  }
  if (images.length === 0) return [];
  return [userMessage([{ type: 'text', text: `# File Attachments\n\n${names.join('\n')}` }, ...images])];
}

async function readImage(filePath: string, projectId?: string): Promise<string> {
  if (!filePath || !projectId) return '';
  try {
    return await readWorkspaceFile(filePath, projectId, 'base64');
  } catch (error) {
    console.error(`[buildChatHistoryFromGraph] Failed to load image: ${filePath}`, error);
    return '';
  }
}
