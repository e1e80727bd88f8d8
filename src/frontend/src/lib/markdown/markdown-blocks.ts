export type MarkdownBlock =
  { kind: 'bullets' | 'numbers'; items: string[] } | { kind: 'heading' | 'paragraph'; text: string };

const LISTS = [
  { kind: 'bullets', marker: /^\s*[-*]\s+/ },
  { kind: 'numbers', marker: /^\s*\d+\.\s+/ },
] as const;
const HEADING = /^\s*#+\s+/;

/** Every line is a block of its own, but for lists, which hold all items that follow each other. */
export function readMarkdownBlocks(text: string): MarkdownBlock[] {
  const blocks: MarkdownBlock[] = [];
  let isAfterBlank = false;
  for (const line of text.split(/\r?\n/)) {
    const list = LISTS.find(({ marker }) => marker.test(line));
    const previous = blocks.at(-1);
    if (list) {
      const item = line.replace(list.marker, '');
      if (previous?.kind === list.kind && !isAfterBlank) previous.items.push(item);
      else blocks.push({ kind: list.kind, items: [item] });
    } else if (HEADING.test(line)) {
      blocks.push({ kind: 'heading', text: line.replace(HEADING, '') });
    } else if (line.trim()) {
      blocks.push({ kind: 'paragraph', text: line });
    }
    isAfterBlank = !line.trim();
  }
  return blocks;
}
