import { sendJson } from '#lib/server/api.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { findFreeFilePath } from '../files/free-file-path.js';
import { TAKEN_OUT } from '../files/moved-code-file.js';
import { NODE_KIND_THEME } from '../graph/node-themes.js';
import { TALK_GAP } from '../layout/place-in-talk.js';
import { boxOf } from '../surface/near-view.js';
import { createChainEdge } from './chain-edge.js';
import {
  type CodeExtraction,
  type ExtractedCodeBlock,
  extractCodeBlocks,
  replaceBlocks,
} from './extract-code-blocks.js';

const NODE_WIDTH = 520;
const GAP = 40;

/** Cuts long code out of a finished answer, under names that no file of the project has yet. */
export async function extractCodeFiles(text: string, projectId: string): Promise<CodeExtraction> {
  const extraction = extractCodeBlocks(text);
  if (!projectId || extraction.extractedBlocks.length === 0) return extraction;
  const extractedBlocks: ExtractedCodeBlock[] = [];
  for (const block of extraction.extractedBlocks) {
    const fileName = await findFreeFilePath(block.fileName, projectId);
    extractedBlocks.push({ ...block, fileName });
  }
  return { extractedBlocks, modifiedContent: replaceBlocks(text, extractedBlocks) };
}

/** Puts the code beside the answer that it was cut from, below which the conversation goes on, and into the project's workspace. */
export function spawnCodeFileNodes(
  canvas: CanvasOps,
  anchor: CanvasNode,
  { extractedBlocks }: CodeExtraction,
): void {
  const { top, right } = boxOf(anchor);
  const x = right + TALK_GAP.beside;
  let y = top;
  const added = extractedBlocks.map((block) => {
    const height = Math.min(600, Math.max(250, block.lineCount * 20 + 80));
    const freeY = canvas.findFreeY(x, y, NODE_WIDTH, height, GAP);
    y = freeY + height + GAP;
    return createCodeFileNode(block, { x, y: freeY }, height, canvas.projectId);
  });
  if (added.length === 0) return;
  canvas.setNodes((nodes) => [...nodes, ...added]);
  canvas.setEdges((edges) => [
    ...edges,
    ...added.map(({ id }) => createChainEdge(anchor.id, id, NODE_KIND_THEME.code.accent)),
  ]);
  canvas.followNode(added[0]!.id, 'code');
  if (!canvas.projectId) return;
  for (const { fileName: filePath, content } of extractedBlocks) {
    // The node holds the code as well, so nothing is lost without the file.
    sendJson('POST', '/api/fs/write', { filePath, projectId: canvas.projectId, content }).catch(() => {});
  }
}

function createCodeFileNode(
  { fileName, language, content }: ExtractedCodeBlock,
  position: CanvasNode['position'],
  height: number,
  projectId: string | undefined,
): CanvasNode {
  return {
    id: `code-extract-${randomId(6)}`,
    type: 'codeFile',
    position,
    style: { width: NODE_WIDTH, height },
    data: {
      label: fileName,
      filePath: fileName,
      language,
      content,
      version: 1,
      status: 'draft',
      createdBy: TAKEN_OUT,
      ...(projectId && { projectId }),
    },
  };
}
