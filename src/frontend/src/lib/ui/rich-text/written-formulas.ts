import { Mark, type Node } from '@tiptap/pm/model';
import { findFormulas, hideFormulas, showFormulas } from '#shared/markdown/formulas.js';

/**
 * The nodes of a paragraph with the signs of their formulas hidden, so that none is written as Markdown. `lineBreak` is what
 * stands between two lines.
 */
export function hideInNodes(nodes: readonly Node[], lineBreak: string): Node[] {
  return changeTexts(nodes, lineBreak, hideFormulas);
}

/** Readers of Markdown show one of several blanks side by side. What stands below each other by them has to stay there. */
export function holdBlanks(nodes: readonly Node[], lineBreak: string): readonly Node[] {
  const isHeld = nodes.some(({ text }) => text?.includes('  '));
  return isHeld ? changeTexts(nodes, lineBreak, holdInText) : nodes;
}

function holdInText(text: string, marks: readonly Mark[]): string {
  if (marks.some(({ type }) => type.name === 'code' || type.name === 'asWritten')) return text;
  const hold = (part: string) => part.replace(/ (?= )/g, '\u00a0');
  let held = '';
  let position = 0;
  for (const { start, end } of findFormulas(text)) {
    held += hold(text.slice(position, start)) + text.slice(start, end);
    position = end;
  }
  return held + hold(text.slice(position));
}

/** `change` gives each letter another one or itself. */
type ChangeText = (text: string, marks: readonly Mark[]) => string;

function changeTexts(nodes: readonly Node[], lineBreak: string, change: ChangeText): Node[] {
  const changed: Node[] = [];
  for (let start = 0; start < nodes.length; ) {
    let end = start + 1;
    while (end < nodes.length && isOneText(nodes[start]!, nodes[end]!)) end++;
    changed.push(...changeText(nodes.slice(start, end), lineBreak, change));
    start = end;
  }
  return changed;
}

/** Whether two nodes differ in nothing but their lines. */
function isOneText(node: Node, next: Node): boolean {
  const isText = [node, next].every(({ isText, type }) => isText || type.name === 'hardBreak');
  return isText && Mark.sameSet(node.marks, next.marks);
}

function changeText(nodes: readonly Node[], lineBreak: string, change: ChangeText): readonly Node[] {
  const text = nodes.map((node) => node.text ?? lineBreak).join('');
  const changed = change(text, nodes[0]!.marks);
  if (changed === text) return nodes;
  let place = 0;
  return nodes.map((node) => {
    const start = place;
    place += node.nodeSize;
    return node.isText ? node.type.schema.text(changed.slice(start, place), node.marks) : node;
  });
}

/**
 * Markdown in which readers find those formulas alone that are hidden in it, and not "$5*b*$" with a format in it. Null where one
 * would not be found, as in "$a$$".
 */
export function escapeFalseFormulas(markdown: string): string | null {
  let text = markdown;
  for (;;) {
    const shown = showFormulas(text);
    if (hideFormulas(shown) === text) return text;
    let escaped = '';
    let position = 0;
    for (const { start, end } of findFormulas(shown)) {
      const [signs] = /^\$*/.exec(text.slice(start, start + 2))!;
      // The last sign of a true one is hidden.
      if (!signs || text[end - 1] !== '$') continue;
      escaped += text.slice(position, start) + '\\$'.repeat(signs.length);
      position = start + signs.length;
    }
    if (position === 0) return null;
    text = escaped + text.slice(position);
  }
}
