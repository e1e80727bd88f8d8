/*
 * Turns Markdown into the blocks of a Word document, one line at a time. Lines of text gather in
 * `paragraph` until a blank line, a fence or another block ends them, and lines between fences
 * gather in `listing`. The caller first asks listImageSources which pictures to load, then hands
 * them to parseBlocks in a map whose keys are those same addresses.
 */
import { parseInlineRuns, TARGET } from '../../../utils/docx-export/inline-runs.js';
import type { DocxBlock } from '../../../utils/docx-export/write-docx.js';
import type { LoadedExportImage } from '../../../utils/docx-image-source/sanitize-raster.js';

const IMAGE = String.raw`!\[([^[\]]*)\]${TARGET}`;
/**
 * Finds pictures anywhere in the text, while IMAGE_LINE below wants one that fills its line. So a
 * source can be listed and loaded without being shown as a picture.
 */
const IMAGES = new RegExp(IMAGE, 'g');
const IMAGE_LINE = new RegExp(`^${IMAGE}$`);
const HEADING = /^(#{1,3})\s+(.+)$/;
const BULLET = /^\s*[-*]\s+(.+)$/;
const NUMBERED = /^\s*(\d+)\.\s+(.+)$/;
/** Of a listing, which ends with the same marks. */
const FENCE = /^\s*(`{3,}|~{3,})[^`]*$/;
const RULE = /^\s*(?:-{3,}|\*{3,})$/;

const MAX_IMAGE_WIDTH = 500;
const MAX_IMAGE_HEIGHT = 700;
const GREY = '888888';

export function listImageSources(markdown: string): string[] {
  return Array.from(markdown.matchAll(IMAGES), ([, , source]) => source!);
}

/** The parts of a Word document: headings, lists, pictures, listings, rules and paragraphs. All else is text. */
export function parseBlocks(markdown: string, images: ReadonlyMap<string, LoadedExportImage>): DocxBlock[] {
  const blocks: DocxBlock[] = [];
  let paragraph: string[] = [];
  let fence = '';
  let listing: string[] = [];
  // The number of the current numbered list. Items that share it are counted on together.
  let list = 0;

  function endParagraph(): void {
    const text = paragraph.join(' ').trim();
    if (text) blocks.push({ type: 'paragraph', runs: parseInlineRuns(text) });
    paragraph = [];
  }

  /** Each line stays by itself, and a comment is no heading. */
  function endListing(): void {
    // All lines become runs of one paragraph, and each but the first starts with a line break.
    const runs = listing.map((text, index) => ({ text, font: 'Consolas', ...(index > 0 && { break: 1 }) }));
    if (runs.length > 0) blocks.push({ type: 'paragraph', runs });
    listing = [];
    fence = '';
  }

  function readBlock(line: string): DocxBlock | null {
    const [, alt = '', source] = IMAGE_LINE.exec(line) ?? [];
    if (source) return showImage(alt, images.get(source));
    const [, signs, title] = HEADING.exec(line) ?? [];
    if (signs) {
      return { type: 'heading', level: signs.length as 1 | 2 | 3, runs: parseInlineRuns(title!) };
    }
    const [, bullet] = BULLET.exec(line) ?? [];
    if (bullet) return { type: 'bullet', runs: parseInlineRuns(bullet) };
    const [, number, item] = NUMBERED.exec(line) ?? [];
    if (item) {
      // Some write "1." before every item, and leave the counting to the program.
      const isNewList = Number(number) === 1 && (paragraph.length > 0 || blocks.at(-1)?.type !== 'number');
      if (isNewList) list += 1;
      return { type: 'number', list, runs: parseInlineRuns(item) };
    }
    if (!RULE.test(line)) return null;
    return { type: 'paragraph', runs: [{ text: '—'.repeat(40), color: GREY }] };
  }

  for (const line of markdown.split(/\r?\n/).map((text) => text.trimEnd())) {
    const [, marks = ''] = FENCE.exec(line) ?? [];
    if (fence) {
      // The closing marks must be at least as long as the opening ones and stand alone: "```js"
      // inside a listing is just a line of it.
      if (marks.startsWith(fence) && line.trim() === marks) endListing();
      else listing.push(line);
      continue;
    }
    if (marks) {
      endParagraph();
      fence = marks;
      continue;
    }
    // Read before endParagraph, because the numbering depends on whether a paragraph is still
    // open.
    const block = readBlock(line);
    if (line && !block) {
      paragraph.push(line);
      continue;
    }
    endParagraph();
    if (block) blocks.push(block);
  }
  endParagraph();
  // A fence that is never closed still gives its lines.
  endListing();
  return blocks;
}

function showImage(alt: string, image: LoadedExportImage | undefined): DocxBlock {
  if (!image) {
    const text = alt ? `[Image not available: ${alt}]` : '[Image not available]';
    return { type: 'paragraph', isCentered: true, runs: [{ text, italics: true, color: GREY }] };
  }
  // The tighter limit wins and nothing is enlarged: 1000 by 500 gives a scale of 0.5 and is shown
  // as 500 by 250. A very thin picture keeps at least 1 on its short side.
  const scale = Math.min(1, MAX_IMAGE_WIDTH / image.width, MAX_IMAGE_HEIGHT / image.height);
  const toShown = (side: number) => Math.max(1, Math.round(side * scale));
  return {
    type: 'image',
    image: {
      bytes: image.buffer,
      format: image.type,
      alt,
      width: toShown(image.width),
      height: toShown(image.height),
    },
  };
}
