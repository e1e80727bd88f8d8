import type { Node } from '@tiptap/pm/model';

/** How an empty line is written: readers of Markdown leave out those that hold nothing at all. */
export const EMPTY_LINE = '\u00a0';

/** Whether a node is an empty line between others, such as the space for a signature. At the ends it is only room to write in. */
export function isSpace(parent: Node, index: number): boolean {
  const { children } = parent;
  if (!isEmptyLine(children[index]!)) return false;
  const isText = (node: Node) => !isEmptyLine(node);
  return children.slice(0, index).some(isText) && children.slice(index + 1).some(isText);
}

export function isEmptyLine({ type, children }: Node): boolean {
  return (
    type.name === 'paragraph' &&
    children.every((child) => (child.isText ? !child.text!.trim() : child.type.name === 'hardBreak'))
  );
}
