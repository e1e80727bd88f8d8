import { mergeTexts } from '#lib/documents/merge-texts.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';

/** Our nodes. A text that was changed here and there since `common` holds what either has written. */
export function joinTexts(common: CanvasNode[], ours: CanvasNode[], theirs: CanvasNode[]): CanvasNode[] {
  const [known, there] = [readTexts(common), readTexts(theirs)];
  return ours.map((node) => {
    const base = known.get(node.id) ?? '';
    const mine = textOf(node.data.content);
    const other = there.get(node.id);
    if (!mine || !other || mine === other || mine === base || other === base) return node;
    const { text, isWhole } = mergeTexts({ base, mine, theirs: other }, 'markdown');
    return { ...node, data: { ...node.data, content: isWhole ? text : `${mine}\n\n${other}` } };
  });
}

function readTexts(nodes: CanvasNode[]): ReadonlyMap<string, string> {
  return new Map(nodes.map(({ id, data }) => [id, textOf(data.content)]));
}
