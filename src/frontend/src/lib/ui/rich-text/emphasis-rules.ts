import { type InputRuleMatch, type Mark, markInputRule } from '@tiptap/core';
import { EMPHASIS_START } from '#shared/markdown/emphasis.js';
import { hideFormulas, showFormulas } from '#shared/markdown/formulas.js';

/**
 * Typed signs format a text where they touch it, as they do in Markdown: "4 * 5 m cost 3 * 200 euros" is a sum. Two stars
 * may also stand beside other signs, where single ones mostly belong to them, as in "src/*test*".
 */
const TYPED: Record<string, RegExp[]> = {
  bold: [
    new RegExp(`${EMPHASIS_START}\\*\\*(?!\\s)([^*]+)(?<!\\s)\\*\\*$`, 'u'),
    /(?<=^|\s)__(?!\s)([^_]+)(?<!\s)__$/,
  ],
  italic: [/(?<=^|\s)\*(?!\s)([^*]+)(?<!\s)\*$/, /(?<=^|\s)_(?!\s)([^_]+)(?<!\s)_$/],
  strike: [/(?<=^|\s)~~(?!\s)([^~]+)(?<!\s)~~$/],
};

/** The editor's usual rules also take signs that stand alone. */
export function withEmphasisRules(extension: Mark): Mark {
  const patterns = TYPED[extension.name];
  if (!patterns) return extension;
  return extension.extend({
    addInputRules() {
      return patterns.map((pattern) =>
        markInputRule({ find: (text) => findTyped(text, pattern), type: this.type }),
      );
    },
  });
}

/** In "__init__" and in a formula, the same signs mean something else. */
function findTyped(text: string, pattern: RegExp): InputRuleMatch | null {
  const found = pattern.exec(hideFormulas(text));
  return found && { index: found.index, text: showFormulas(found[0]), replaceWith: showFormulas(found[1]!) };
}
