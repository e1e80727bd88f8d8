import type { CanvasNode } from '#shared/graph/graph-records.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { fence } from '../history/markdown.js';
import { findFencedBlocks } from './fenced-blocks.js';

/** An answer whose code stands beside it, with that code as it is by now: a model would otherwise go on from the old one. */
export function withCurrentCode(
  canvas: Pick<CanvasOps, 'getNode' | 'getEdges'>,
  answer: CanvasNode,
): CanvasNode {
  const moved = listOf(answer.data.movedCode).map(recordOf);
  if (moved.length === 0) return answer;
  const files = findMovedCode(canvas, [answer.id]);
  const movedCode = moved.map(({ reference, block }) => {
    const file = files.find(({ data }) => textOf(reference).includes(`-> ${data.filePath} (`));
    const code = textOf(file?.data.content);
    const [original] = findFencedBlocks(textOf(block));
    const isChanged = file && code.trim() !== original?.content.trim();
    return {
      reference,
      block: isChanged
        ? `[${file.data.filePath} was changed after this answer. It now reads:]\n${fence(code, original?.tag)}`
        : block,
    };
  });
  return { ...answer, data: { ...answer.data, movedCode } };
}

/** The nodes with code that stand beside these answers. */
export function findMovedCode(
  canvas: Pick<CanvasOps, 'getNode' | 'getEdges'>,
  answerIds: readonly string[],
): CanvasNode[] {
  return canvas
    .getEdges()
    .filter(({ source }) => answerIds.includes(source))
    .flatMap(({ target }) => canvas.getNode(target) ?? [])
    .filter(({ type }) => type === 'codeFile');
}
