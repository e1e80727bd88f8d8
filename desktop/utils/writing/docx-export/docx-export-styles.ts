import type { INumberingOptions, IStylesOptions } from 'docx';

/** In twentieths of a point. */
const LINE_AND_A_HALF = 360;

/** How all exported Word documents look. Sizes of letters are in half points, spaces in twentieths of a point. */
export const GOOGLE_DOCS_STYLES = {
  default: {
    document: { run: { font: 'Arial', size: 22 }, paragraph: { spacing: spacing(undefined, 160) } },
    heading1: heading({ size: 40, color: '000000' }, 400, 120),
    heading2: heading({ size: 32, color: '000000', bold: false }, 360, 120),
    heading3: heading({ size: 28, color: '434343', bold: false }, 320, 80),
    heading4: heading({ size: 24, color: '666666' }, 280, 80),
    heading5: heading({ size: 22, color: '666666' }, 240, 80),
    heading6: heading({ size: 22, color: '666666', italics: true }, 240, 80),
    title: heading({ size: 52 }, 0, 60),
  },
  characterStyles: [
    { id: 'Hyperlink', name: 'Hyperlink', run: { color: '1155CC', underline: { type: 'single' } } },
  ],
} satisfies IStylesOptions;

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
    format: (['decimal', 'lowerLetter', 'lowerRoman'] as const)[level % 3],
    text: `%${level + 1}.`,
    alignment: 'start' as const,
    // As far in as the bullets.
    style: { paragraph: { indent: { left: 720 * (level + 1), hanging: 360 } } },
  }));
}

type HeadingRun = { size: number; color?: string; bold?: boolean; italics?: boolean };

function heading(run: HeadingRun, before: number, after: number) {
  return {
    run: { font: 'Arial', ...run },
    paragraph: { spacing: spacing(before, after), keepNext: true, keepLines: true },
  };
}

function spacing(before: number | undefined, after: number) {
  // Without the rule, some programs crop pictures to the height of a line.
  return { before, after, line: LINE_AND_A_HALF, lineRule: 'auto' as const };
}
