import { DOMParser as DocumentParser, type Node, type Schema } from '@tiptap/pm/model';
import { EditorState } from '@tiptap/pm/state';
import { fixTables } from '@tiptap/pm/tables';
import type { MarkdownBlock } from '#shared/markdown/read-markdown.js';
import { readMarkdown } from '../../markdown/markdown-to-html.js';
import { readHtml } from './read-html.js';

/** A part of a text as somebody wrote it, and what stands between it and the next. */
export type Part = { source: string; gap: string };

export type Passage = Part & {
  /** Where the blocks that show it begin in the document, and how many they are. */
  start: number;
  size: number;
  /** The items of a list, or the rows of a table. */
  parts: Part[];
};

/**
 * The Markdown text with which an editor was opened. It tells more than the document that shows it: how wide its tables
 * are, or which signs stand before the items of its lists.
 */
export type OpenedText = { doc: Node; lead: string; passages: Passage[]; lineEnd: string };

export function openMarkdown(schema: Schema, markdown: string): OpenedText {
  const parser = DocumentParser.fromSchema(schema);
  const nodes: Node[] = [];
  const passages: Passage[] = [];
  let lead = '';
  for (const { element, blocks } of renderBlocks(readMarkdown(markdown))) {
    const source = blocks.map((block) => block.source).join('');
    const last = passages.at(-1);
    // Some blocks show nothing, such as the empty lines between two paragraphs.
    const isEmpty = element.childElementCount === 0 && !element.textContent.trim();
    if (!isEmpty) {
      const shown = parser.parse(element).children;
      const place = { start: nodes.length, size: shown.length };
      passages.push({ ...splitGap(source), ...place, parts: readParts(shown, blocks) });
      nodes.push(...shown);
    } else if (last) last.gap += source;
    else lead += source;
  }
  const doc = completeTables(schema.topNodeType.createAndFill(null, nodes)!);
  return { doc, lead, passages, lineEnd: markdown.includes('\r\n') ? '\r\n' : '\n' };
}

/** The editor gives each row of a table as many cells as the others have, which must not count as a change of the user's. */
function completeTables(doc: Node): Node {
  return fixTables(EditorState.create({ doc }))?.doc ?? doc;
}

/** HTML that a block leaves open, such as a table, goes on in those after it. */
function renderBlocks(blocks: MarkdownBlock[]): { element: HTMLElement; blocks: MarkdownBlock[] }[] {
  const body = readHtml(blocks.map(({ html }, index) => `<!--${index}-->${html}`).join(''));
  const starts = [...body.childNodes].filter((node) => node instanceof Comment);
  return starts.map((start, place) => {
    const next = starts[place + 1];
    // An element of the page itself would load the images.
    const element = body.ownerDocument.createElement('div');
    while (start.nextSibling && start.nextSibling !== next) element.append(start.nextSibling);
    return { element, blocks: blocks.slice(Number(start.data), next && Number(next.data)) };
  });
}

function readParts([node, ...others]: readonly Node[], [block, ...more]: MarkdownBlock[]): Part[] {
  const { parts } = block!;
  if (others.length > 0 || more.length > 0 || node?.childCount !== parts.length) return [];
  const isTable = node.type.name === 'table';
  // The line below the titles of a table stays as it is while they change.
  return parts.map((part) => splitGap(part, isTable ? part.split('\n', 1)[0]!.trimEnd().length : undefined));
}

/** An empty line that counts holds a blank of its own, which is no gap: see `EMPTY_LINE`. */
function splitGap(text: string, end = text.trimEnd().length || text.search(/[ \t\r\n]*$/)): Part {
  return { source: text.slice(0, end), gap: text.slice(end) };
}
