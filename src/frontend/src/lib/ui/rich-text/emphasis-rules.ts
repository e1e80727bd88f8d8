import { type InputRule, type InputRuleMatch, type Mark, markInputRule } from '@tiptap/core';
import { EMPHASIS_START } from '#shared/markdown/emphasis.js';
import { hideFormulas, showFormulas } from '#shared/markdown/formulas.js';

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
        // Single signs beside others mostly belong to them, as in "src/*test*".
        const start = sign === '**' ? EMPHASIS_START : '(?:^|\\s)';
        const rule = new RegExp(`${start}(${quoted}${word}${quoted})$`, 'u');
        return markInputRule({ find: (text) => findTyped(text, rule), type: this.type });
      });
    },
  });
}

/** In "__init__" and in a formula, the same signs mean something else. */
function findTyped(text: string, rule: RegExp): InputRuleMatch | null {
  const found = rule.exec(hideFormulas(text));
  return found && { index: found.index, text: showFormulas(found[0]), replaceWith: showFormulas(found[2]!) };
}
