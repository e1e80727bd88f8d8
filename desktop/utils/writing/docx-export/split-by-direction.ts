import { hasRightToLeft, RIGHT_TO_LEFT, type TextDirection } from '#shared/texts/text-direction.js';

/** From its first letter to the last one or figure: signs at its ends belong to the text around it. */
const LEFT_TO_RIGHT_PART = new RegExp(
  `(?!${RIGHT_TO_LEFT})\\p{L}(?:(?:(?!${RIGHT_TO_LEFT}).)*(?!${RIGHT_TO_LEFT})[\\p{L}\\p{N}])?`,
  'gsu',
);
const RIGHT_TO_LEFT_PART = new RegExp(`${RIGHT_TO_LEFT}(?:[^\\p{L}]|${RIGHT_TO_LEFT})*`, 'gu');

/** Word has to be told which letters run from right to left: it would put the signs between them in the wrong places. */
export function splitByDirection(
  text: string,
  direction: TextDirection,
): { text: string; isRightToLeft: boolean }[] {
  const isWhole = direction === 'ltr' ? !hasRightToLeft(text) : !/\p{L}/u.test(text);
  if (isWhole) return [{ text, isRightToLeft: direction === 'rtl' }];
  const parts: { text: string; isRightToLeft: boolean }[] = [];
  const add = (part: string, isRightToLeft: boolean) => part && parts.push({ text: part, isRightToLeft });
  let position = 0;
  for (const { 0: part, index } of text.matchAll(
    direction === 'rtl' ? LEFT_TO_RIGHT_PART : RIGHT_TO_LEFT_PART,
  )) {
    add(text.slice(position, index), direction === 'rtl');
    add(part, direction !== 'rtl');
    position = index + part.length;
  }
  add(text.slice(position), direction === 'rtl');
  return parts;
}
