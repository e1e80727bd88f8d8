import type { INumberingOptions, IStylesOptions } from 'docx';

/** In twentieths of a point. */
const LINE_AND_A_HALF = 360;

/** How all exported Word documents look. Sizes of letters are in half points, spaces in twentieths of a point. */
export const GOOGLE_DOCS_STYLES = {
  default: {
    document: { run: { font: 'Arial', size: 22 }, paragraph: { spacing: spacing(undefined, 160) } },
    heading1: heading(1, { size: 40, color: '000000' }, 400, 120),
    heading2: heading(2, { size: 32, color: '000000', bold: false }, 360, 120),
    heading3: heading(3, { size: 28, color: '434343', bold: false }, 320, 80),
    heading4: heading(4, { size: 24, color: '666666' }, 280, 80),
    heading5: heading(5, { size: 22, color: '666666' }, 240, 80),
    heading6: heading(6, { size: 22, color: '666666', italics: true }, 240, 80),
    footnoteText: { run: { size: 18 }, paragraph: { spacing: { after: 60 } } },
    title: heading(undefined, { size: 52 }, 0, 60),
  },
  characterStyles: [
    { id: 'Hyperlink', name: 'Hyperlink', run: { color: '1155CC', underline: { type: 'single' } } },
  ],
} satisfies IStylesOptions;

const CHINESE_JAPANESE_KOREAN = /^(?:zh|ja|ko)/;
const RIGHT_TO_LEFT = /^(?:ar|fa|he|ur)/;

/** The same with the language of the text, by which Word picks fonts, hyphens and the spelling to check. */
export function writeStyles(language?: string): IStylesOptions {
  if (!language) return GOOGLE_DOCS_STYLES;
  const script = CHINESE_JAPANESE_KOREAN.test(language)
    ? 'eastAsia'
    : RIGHT_TO_LEFT.test(language)
      ? 'bidirectional'
      : 'value';
  const { document, ...styles } = GOOGLE_DOCS_STYLES.default;
  const run = { ...document.run, language: { [script]: language } };
  return { ...GOOGLE_DOCS_STYLES, default: { ...styles, document: { ...document, run } } };
}

/** So deep lists can lie in each other. */
export const LIST_DEPTHS = 9;

export const NUMBERED_LIST_CONFIG = {
  config: [{ reference: 'export-numbered', levels: createLevels(1) }],
} satisfies INumberingOptions;

/** For lists that do not begin with 1 as well. */
export function createNumbering(starts: number[]): INumberingOptions {
  const others = [...new Set(starts)].filter((start) => start !== 1);
  const config = others.map((start) => ({ reference: numberingFrom(start), levels: createLevels(start) }));
  return { config: [...NUMBERED_LIST_CONFIG.config, ...config] };
}

export function numberingFrom(start: number): string {
  return start === 1 ? 'export-numbered' : `export-numbered-from-${start}`;
}

function createLevels(start: number) {
  return Array.from({ length: LIST_DEPTHS }, (_, level) => ({
    level,
    start,
    // As on the screen, also within other lists: a text may speak of "point 2.1".
    format: 'decimal' as const,
    text: `%${level + 1}.`,
    alignment: 'start' as const,
    // As far in as the bullets.
    style: { paragraph: { indent: { left: 720 * (level + 1), hanging: 360 } } },
  }));
}

type HeadingRun = { size: number; color?: string; bold?: boolean; italics?: boolean };

/** By its level, Word lists a heading in its navigation and in tables of contents. */
function heading(level: number | undefined, run: HeadingRun, before: number, after: number) {
  return {
    run: { font: 'Arial', ...run },
    paragraph: {
      spacing: spacing(before, after),
      keepNext: true,
      keepLines: true,
      ...(level && { outlineLevel: level - 1 }),
    },
  };
}

function spacing(before: number | undefined, after: number) {
  // Without the rule, some programs crop pictures to the height of a line.
  return { before, after, line: LINE_AND_A_HALF, lineRule: 'auto' as const };
}
