import type { Node } from '@tiptap/pm/model';
import { EMPTY_LINE, isSpace } from './empty-lines.js';
import { findOrigins } from './find-origins.js';
import { isSameList, signOf, type WrittenBlock, writeBlock, writeMarkdown } from './markdown-writer.js';
import type { OpenedText, Passage } from './opened-text.js';
import { writeParts } from './write-parts.js';

type Block = {
  /** The node that shows the block, or the last one where several show the same passage. */
  node: Node;
  /** The part of the opened text that the block stands for, or stood for until the user changed it. */
  passage?: Passage;
  isUntouched: boolean;
  isSpace: boolean;
};

type Written = Block & WrittenBlock;

/** Code at the end of a text may lack the line that closes it. */
const UNCLOSED_CODE = /^(`{3,}|~{3,})(?![\s\S]*\n[ \t]*\1[`~]*$)/;

/** The document as Markdown. What the user has not touched stands there as it was opened, to the letter. */
export function writeDocument(doc: Node, opened: OpenedText): string {
  const { lead, passages, lineEnd } = opened;
  const names = listDefinitions(doc);
  // A definition of a link is gone, which links that nobody has touched may still name. So all of the text is written
  // anew.
  if (listDefinitions(opened.doc).some((name) => !names.includes(name))) return writeMarkdown(doc);

  const withLineEnds = (text: string) => text.replace(/(?<!\r)\n/g, lineEnd);
  let text = lead;
  let previous: Written | undefined;
  for (const block of findBlocks(doc, opened)) {
    const gap = previous && findGap(previous, block, opened.doc);
    const { node, isUntouched } = block;
    // The passage as it was written is no help where it would be read in another way below the block before it.
    const passage = !previous || gap !== undefined || canFollow(block, previous) ? block.passage : undefined;
    const written =
      passage && isUntouched
        ? passage.source
        : withLineEnds(
            (passage && writeParts(node, opened.doc, passage, writeDocument)) ||
              (block.isSpace ? EMPTY_LINE : writeBlock(node, previous)),
          );
    if (!written) continue;
    if (previous) text += gap ?? withLineEnds(`${closeCode(previous.text)}\n\n`);
    text += written;
    previous = { ...block, text: written };
  }
  return text + (passages.at(-1)?.gap ?? '');
}

function listDefinitions(doc: Node): string[] {
  const written = doc.children.filter(({ type }) => type.name === 'asWrittenBlock');
  return written.flatMap(({ textContent }) => /^ {0,3}\[[^\]]+\]:/.exec(textContent) ?? []);
}

function findBlocks(doc: Node, { doc: openedDoc, passages }: OpenedText): Block[] {
  const origins = findOrigins(openedDoc, doc);
  const beginnings = new Map(passages.map((passage) => [passage.start, passage]));
  const blocks: Block[] = [];
  for (let index = 0; index < doc.childCount; index++) {
    const passage = beginnings.get(origins[index]!.place ?? -1);
    const own = passage ? origins.slice(index, index + passage.size) : [];
    const isUntouched =
      own.length === passage?.size &&
      own.every(({ place, isUntouched }, offset) => isUntouched && place === passage.start + offset);
    if (isUntouched) index += own.length - 1;
    blocks.push({ node: doc.child(index), passage, isUntouched, isSpace: isSpace(doc, index) });
  }
  return blocks;
}

/** What stood between two blocks in the opened text; undefined where it would not part them any more. */
function findGap(block: Block, next: Block, openedDoc: Node): string | undefined {
  const { node, passage } = block;
  if (!passage || next.passage?.start !== passage.start + passage.size) return undefined;
  if (node.type.name === 'heading') return passage.gap;
  const isLikeBefore = node.type === openedDoc.child(next.passage.start - 1).type;
  const isApart = next.isUntouched || /\n\s*\n/.test(passage.gap) || isWrittenList(next, openedDoc);
  return isLikeBefore && isApart ? passage.gap : undefined;
}

/**
 * Whether a block is a list that was one before. It may begin right below a paragraph, while other blocks would become
 * a part of that.
 */
function isWrittenList({ node, passage }: Block, openedDoc: Node): boolean {
  const isList = /List$/.test(node.type.name) && node.sameMarkup(openedDoc.child(passage!.start));
  return isList && /\S/.test(node.firstChild!.firstChild!.textContent);
}

/** Whether a block is read as it was before, also below another one. */
function canFollow({ node, passage }: Block, previous: Written): boolean {
  if (!passage) return false;
  const { source } = passage;
  // An indented block would belong to a list above it, and two lists with the same sign would be one.
  return !/^[ \t]/.test(source) && !(isSameList(node, previous) && signOf(source) === signOf(previous.text));
}

function closeCode(text: string): string {
  const [, fence] = UNCLOSED_CODE.exec(text) ?? [];
  return fence ? `\n${fence}` : '';
}
