/*
 * Gives each step of an answer a place and a size. The size is estimated from the type of the step
 * and its analysed content; the steps are then stacked downwards below the input node, and one
 * that would reach too far down opens the next column. Their order matters, since column and y
 * carry over from one step to the next.
 */
import type { CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { analyzeContent, type ContentAnalysis } from './analyze-content.js';

type ResultPlacement = NodeSize & { position: { x: number; y: number } };

/** A step of an answer: a text, or a group of tool calls. */
type ResultItem = { type: string; content?: string; result?: unknown };

const COLUMN_STEP = 700;
const COLUMN_HEIGHT = 800;
const SMALLEST_GAP = 100;
const LARGEST_SIZE = { width: 600, height: 400 };

const USUAL_SIZE = { width: 300, height: 150 };
const SIZES: Record<string, NodeSize> = {
  lumoraInput: { width: 350, height: 200 },
  lumoraResponse: { width: 400, height: 200 },
  toolCall: { width: 450, height: 200 },
  toolCallGroup: { width: 500, height: 300 },
  codeNode: { width: 400, height: 250 },
  textOutput: { width: 350, height: 150 },
};

/** Plans where the steps of an answer go that arrives at once: below the input node, in columns. */
export function layoutResultNodes(
  anchor: Pick<CanvasNode, 'position' | 'height'>,
  items: ResultItem[],
): ResultPlacement[] {
  const { x, y: top } = anchor.position;
  const firstY = top + (anchor.height ?? 150) + 80;
  let column = 0;
  let y = firstY;
  // Without the default, JSON.stringify would return undefined, not a string, for a step with
  // neither content nor result.
  return items.map(({ type, content, result = '' }) => {
    const size = estimateNodeSize(type, analyzeContent(content ?? JSON.stringify(result, null, 2)));
    // The limit counts from the top of the input node, not from firstY: with top 0 and y 655, a
    // step 400 high would end at 1055, past 800, and moves on.
    if (y + size.height > top + COLUMN_HEIGHT) {
      column++;
      y = firstY;
    }
    const position = { x: x + column * COLUMN_STEP, y };
    y += size.height + Math.max(SMALLEST_GAP, size.height * 0.2) + (isAnswer(type) ? 40 : 0);
    return { position, ...size };
  });
}

function estimateNodeSize(type: string, content: ContentAnalysis): NodeSize {
  const { contentLength, estimatedLines, contentType, hasLongContent } = content;
  // Object.hasOwn keeps a type such as 'constructor' from finding what every object inherits.
  let { width, height } = Object.hasOwn(SIZES, type) ? SIZES[type]! : USUAL_SIZE;
  if (contentType === 'code' || contentType === 'json') width = Math.max(width, 500);
  if (contentLength > 200) width += Math.min(200, contentLength / 5);
  if (estimatedLines > 5) {
    height += Math.min(300, (estimatedLines - 5) * 20);
    if (type === 'lumoraResponse') height += 50;
  }
  if (type === 'toolCall' && hasLongContent) {
    width = Math.max(width, 500);
    height = Math.max(height, 300);
  }
  // The caps come last, so that no addition above can exceed them; contentLength / 5 may leave a
  // fraction to round.
  return {
    width: Math.round(Math.min(LARGEST_SIZE.width, width)),
    height: Math.round(Math.min(LARGEST_SIZE.height, height)),
  };
}

function isAnswer(type: string): boolean {
  return type === 'assistantText' || type === 'lumoraResponse';
}
