import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';
import { findSources } from '../../../history/connected-nodes.js';
import { describeWork } from '../../../history/work-text.js';
import { findFencedBlocks } from '../../../results/fenced-blocks.js';
import { isHtmlDocument } from '../../preview/html-file.js';

/** What the nodes right before a display have come to, as it stands now. */
export function readUpstreamOutput(nodeId: string, nodes: CanvasNode[], edges: CanvasEdge[]): string {
  const sources = findSources(edges).get(nodeId) ?? [];
  return sources
    .flatMap((id) => nodes.find((node) => node.id === id) ?? [])
    .map(readOutput)
    .filter((text) => text.trim())
    .join('\n\n');
}

/** The page that a model has written, alone or within its answer. */
export function findPage(text: string): string | undefined {
  if (text.trimStart().startsWith('<') && isHtmlDocument(undefined, text)) return text;
  return findFencedBlocks(text).findLast(({ tag, content }) => isHtmlDocument(tag, content))?.content;
}

function readOutput(node: CanvasNode): string {
  const { content, runnerOutput, textToDisplay, scriptOutput } = node.data;
  const output = toText(runnerOutput || textToDisplay || (scriptOutput ?? ''));
  return restoreCode(textOf(content), node.data) || output || describeWork(node);
}
