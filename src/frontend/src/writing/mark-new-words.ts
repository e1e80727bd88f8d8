import type { Editor } from '@tiptap/core';

type Block = { text: string; position: number };

/** As in theme.css. */
const NAME = 'new-words';
/** As long as the change can be taken back with a button. */
const SHOWN_MS = 30_000;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Remembers a text. What this gives marks for a while what has become different since, and brings it into sight. */
export function watchWords(editor: Editor | undefined): () => void {
  const before = editor ? listBlocks(editor) : [];
  return () => {
    if (!editor || editor.isDestroyed) return;
    const ranges = findNewWords(before, listBlocks(editor)).map(({ from, to }) => toRange(editor, from, to));
    clearTimeout(timer);
    CSS.highlights.set(NAME, new Highlight(...ranges));
    timer = setTimeout(() => CSS.highlights.delete(NAME), SHOWN_MS);
    // Whoever is writing stays where they are.
    if (!editor.isFocused) ranges[0]?.startContainer.parentElement?.scrollIntoView({ block: 'center' });
  };
}

function listBlocks(editor: Editor): Block[] {
  const blocks: Block[] = [];
  editor.state.doc.descendants((node, position) => {
    if (node.isTextblock) blocks.push({ text: node.textBetween(0, node.content.size, ' ', ' '), position });
    return !node.isTextblock;
  });
  return blocks;
}

function findNewWords(before: Block[], after: Block[]): { from: number; to: number }[] {
  const [old, present] = [before, after].map((blocks) => new Set(blocks.map(({ text }) => text)));
  const gone = before.filter(({ text }) => !present!.has(text));
  const come = after.filter(({ text }) => text && !old!.has(text));
  return come.map(({ text, position }, index) => {
    // Where as many paragraphs have gone, each has become the one in its place, and only a part of it is new.
    const [start, end] =
      gone.length === come.length ? findDifference(gone[index]!.text, text) : [0, text.length];
    return { from: position + 1 + start, to: position + 1 + end };
  });
}

function findDifference(before: string, after: string): [start: number, end: number] {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let kept = 0;
  while (kept < shorter - start && before.at(-1 - kept) === after.at(-1 - kept)) kept++;
  return [start, after.length - kept];
}

function toRange(editor: Editor, from: number, to: number): Range {
  const [start, end] = [editor.view.domAtPos(from), editor.view.domAtPos(to)];
  const range = document.createRange();
  range.setStart(start.node, start.offset);
  range.setEnd(end.node, end.offset);
  return range;
}
