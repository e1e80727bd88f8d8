import { diff3Merge } from 'node-diff3';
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
  const split = (text: string) => splitBlocks(text, format);
  const merge = format === 'code' ? mergeLines : mergeParagraphs;
  const parts = diff3Merge(split(texts.mine), split(texts.base), split(texts.theirs)).map(
    ({ ok, conflict }) => (ok ? { blocks: ok, isWhole: true } : merge(conflict.o, conflict.a, conflict.b)),
  );
  const blocks = parts.flatMap((part) => part.blocks);
  return { text: joinBlocks(blocks, format), isWhole: parts.every((part) => part.isWhole) };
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
