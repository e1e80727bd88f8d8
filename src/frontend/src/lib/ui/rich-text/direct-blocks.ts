import type { Node } from '@tiptap/pm/model';
import type { EditorState } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { findDirection, type TextDirection } from '#shared/texts/text-direction.js';

/** While somebody types, all blocks but one stay the same. */
const directions = new WeakMap<Node, TextDirection | undefined>();

/**
 * Has Arabic and Hebrew run from right to left, as they do in documents made of the text. It shows in the editor alone: the
 * text stays as it is.
 */
export function directBlocks({ doc }: EditorState): DecorationSet | null {
  const blocks: Decoration[] = [];
  let direction: TextDirection | undefined;
  doc.forEach((block, place) => {
    // A new paragraph begins where the one before has begun.
    direction = readDirection(block) ?? direction;
    if (direction === 'rtl' && !block.type.spec.code) {
      blocks.push(Decoration.node(place, place + block.nodeSize, { dir: 'rtl' }));
    }
  });
  return blocks.length > 0 ? DecorationSet.create(doc, blocks) : null;
}

function readDirection(block: Node): TextDirection | undefined {
  if (block.type.spec.code) return undefined;
  if (!directions.has(block)) {
    directions.set(block, findDirection(block.textBetween(0, block.content.size, ' ')));
  }
  return directions.get(block);
}
