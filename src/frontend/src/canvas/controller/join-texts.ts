import { mergeTexts } from '#lib/documents/merge-texts.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';

/** What users write in nodes, letter by letter. */
const WRITTEN_FIELDS = ['content', 'code', 'prompt', 'guidance'];
const CODE_TYPES: ReadonlySet<string> = new Set(['codeNode', 'codeFile']);

/**
 * Our nodes. A text that was changed here and there since `common` holds what either has written, and is the same on both
 * sides.
 */
export function joinTexts(common: CanvasNode[], ours: CanvasNode[], theirs: CanvasNode[]): CanvasNode[] {
  const [known, there] = [common, theirs].map((nodes) => new Map(nodes.map((node) => [node.id, node])));
  return ours.map((node) => {
    const { id, type = '', data } = node;
    const other = there!.get(id)?.data;
    // Two windows may play the same answer, each as far as it has come.
    if (!other || other === data || CHAT_RESPONSE_TYPES.has(type)) return node;
    const before = known!.get(id)?.data;
    const joined = WRITTEN_FIELDS.flatMap((field) => {
      const texts = [before?.[field], data[field], other[field]].map(textOf) as [string, string, string];
      const text = joinText(texts, CODE_TYPES.has(type) ? 'code' : 'markdown');
      return text === texts[1] ? [] : [[field, text]];
    });
    return joined.length > 0 ? { ...node, data: { ...data, ...Object.fromEntries(joined) } } : node;
  });
}

function joinText([base, mine, other]: [string, string, string], format: 'code' | 'markdown'): string {
  if (mine === other || mine === base || other === base) return mine;
  if (!mine || !other) return mine || other;
  // The other side must come to the same.
  const [first, second] = mine < other ? [mine, other] : [other, mine];
  const { text, isWhole } = mergeTexts({ base, mine: first, theirs: second }, format);
  return isWhole ? text : `${first}\n\n${second}`;
}
