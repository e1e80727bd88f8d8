import { type InputRule, type Mark, markInputRule } from '@tiptap/core';

const SIGNS: Record<string, string[]> = { bold: ['**', '__'], italic: ['*', '_'], strike: ['~~'] };

/**
 * Typed signs format a text where they touch it, as they do in Markdown: "4 * 5 m cost 3 * 200 euros" is a sum. The usual
 * rules also take those that stand alone.
 */
export function withEmphasisRules(extension: Mark): Mark {
  const signs = SIGNS[extension.name];
  if (!signs) return extension;
  return extension.extend({
    addInputRules(): InputRule[] {
      return signs.map((sign) => {
        const [first] = sign;
        const word = `(?![\\s${first}])([^${first}]*[^\\s${first}])`;
        const quoted = sign.replace(/\*/g, '\\*');
        return markInputRule({ find: new RegExp(`(?:^|\\s)(${quoted}${word}${quoted})$`), type: this.type });
      });
    },
  });
}
