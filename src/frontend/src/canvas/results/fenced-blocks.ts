type FencedBlock = {
  /** The first word after the opening fence. */
  tag: string;
  /** Without the indentation that the block has as a whole. */
  content: string;
  /** Where the block stands in the text, from the first backtick to the last. */
  startIndex: number;
  endIndex: number;
};

type Fence = { tag: string; length: number; indentation: number; startIndex: number; bodyIndex: number };

/** A fence has a line of its own, which may be the first one of a list item. */
const FENCE = /^([ \t]*(?:(?:[-*+]|\d+[.)])[ \t]+)?)(`{3,})([^`\n]*)$/gm;

/**
 * Finds the code in an answer. A document that a model has written often holds code itself: a fence that names a language
 * opens a block within the one around it, which is given as a whole. A block that does not end is none.
 */
export function findFencedBlocks(text: string): FencedBlock[] {
  const open: Fence[] = [];
  const blocks: FencedBlock[] = [];
  for (const { index, 0: line, 1: margin = '', 2: backticks = '', 3: info = '' } of text.matchAll(FENCE)) {
    const [tag = ''] = info.trim().split(/\s/, 1);
    const { length } = backticks;
    const startIndex = index + margin.length;
    const mayClose = !tag && !margin.trim();
    const opener = mayClose ? open.findLastIndex((fence) => fence.length === length) : -1;
    const fence = open[opener];
    if (!fence) {
      const bodyIndex = index + line.length + 1;
      open.push({ tag, length, indentation: margin.length, startIndex, bodyIndex });
      continue;
    }
    open.length = opener;
    while ((blocks.at(-1)?.startIndex ?? 0) > fence.startIndex) blocks.pop();
    blocks.push({
      tag: fence.tag,
      content: unindent(text.slice(fence.bodyIndex, index), fence.indentation),
      startIndex: fence.startIndex,
      endIndex: startIndex + length,
    });
  }
  return blocks;
}

/** Code below a numbered list is indented like the list, and would not run. */
function unindent(code: string, indentation: number): string {
  return indentation === 0 ? code : code.replaceAll(new RegExp(`^[ \\t]{1,${indentation}}`, 'gm'), '');
}
