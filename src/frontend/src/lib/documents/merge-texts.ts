import { findHunks, type Hunk } from './diff-lists.js';
import { type Merged, mergeParagraphs } from './merge-paragraphs.js';
import { joinBlocks, splitBlocks, type TextFormat } from './text-blocks.js';

/**
 * One text out of two that were written at the same time and have both grown from `base`. All three must have been written
 * by the same editor. Where both have changed the same words, `mine` holds, and `isWhole` is false.
 */
export function mergeTexts(
  texts: { base: string; mine: string; theirs: string },
  format: TextFormat,
): { text: string; isWhole: boolean } {
  const base = splitBlocks(texts.base, format);
  const mine = splitBlocks(texts.mine, format);
  const theirs = splitBlocks(texts.theirs, format);
  const ownHunks = findHunks(base, mine);
  const otherHunks = findHunks(base, theirs);
  const merge = format === 'code' ? mergeLines : mergeParagraphs;

  const blocks: string[] = [];
  let isWhole = true;
  let end = 0;
  for (const region of joinRegions([...ownHunks, ...otherHunks])) {
    blocks.push(...base.slice(end, region.start));
    end = region.end;
    const before = base.slice(region.start, region.end);
    const own = readRegion(mine, ownHunks, region);
    const other = readRegion(theirs, otherHunks, region);
    if (!own || !other) blocks.push(...(own ?? other ?? []));
    else {
      const merged = merge(before, own, other);
      blocks.push(...merged.blocks);
      isWhole &&= merged.isWhole;
    }
  }
  blocks.push(...base.slice(end));
  return { text: joinBlocks(blocks, format), isWhole };
}

type Region = Pick<Hunk, 'start' | 'end'>;

/** The parts of `base` that were changed. Changes that touch each other make one part, to be merged as a whole. */
function joinRegions(hunks: Hunk[]): Region[] {
  const regions: Region[] = [];
  for (const { start, end } of hunks.sort((a, b) => a.start - b.start || a.end - b.end)) {
    const last = regions.at(-1);
    if (last && start <= last.end) last.end = Math.max(last.end, end);
    else regions.push({ start, end });
  }
  return regions;
}

/** The blocks that one of the texts has in the place of a region of `base`; null where it has not changed them. */
function readRegion(blocks: string[], hunks: Hunk[], { start, end }: Region): string[] | null {
  const within = hunks.filter((hunk) => hunk.start >= start && hunk.end <= end);
  const [first, last] = [within[0], within.at(-1)];
  if (!first || !last) return null;
  return blocks.slice(first.otherStart - (first.start - start), last.otherEnd + (end - last.end));
}

/**
 * Code is merged by whole lines, since a line put together from two would hardly run. Where both have changed it,
 * `mine` holds.
 */
function mergeLines(base: string[], mine: string[], theirs: string[]): Merged {
  if (base.length === 0) return { blocks: [...theirs, ...mine], isWhole: true };
  const isLineByLine = mine.length === base.length && theirs.length === base.length;
  const blocks = isLineByLine
    ? mine.map((line, place) => (line === base[place] ? theirs[place]! : line))
    : mine;
  const isHeld = (line: string, place: number) =>
    line === blocks[place] || (isLineByLine && line === base[place]);
  return { blocks, isWhole: theirs.length === blocks.length && theirs.every(isHeld) };
}
