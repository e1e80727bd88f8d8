import { createMarkdownReader } from '#shared/markdown/read-markdown.js';
import { foldText, WORD } from '#shared/texts/fold-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { createLiteralMatch } from '#store/words/literal-match.js';
import type { TextPart } from '#store/words/text-part.js';
import { toPlainLine } from './plain-line.js';

/** Longer ones are data, whose reading would keep others waiting. */
const MAX_PARAGRAPH_LENGTH = 20_000;

const readMarkdown = createMarkdownReader({});

/** Finds the pages that hold a phrase, whatever case, accents, kinds of blanks and signs of the format it has there. */
export function createPhraseMatch(query: string) {
  const phrase = foldText(toLine(query));
  const words = phrase.split(' ');
  // Who looks for "sour" wants neither "sources" nor "resources" first.
  const matches = [` ${phrase} `, ` ${phrase}`, phrase].map(createLiteralMatch);
  const spaced = spaceWords(phrase);
  const holdsWords = (text: string) => words.every((word) => text.includes(word));
  const isIn = (html: string) => foldText(toPlainLine(html)).includes(phrase);

  function isInText(content: string): boolean {
    if (isIn(content)) return true;
    // Some pages are stored as Markdown, whose reader takes its time.
    if (words.length === 1 || /^\s*</.test(content) || !holdsWords(foldText(content))) return false;
    return content
      .split(/\n\s*\n/)
      .filter((paragraph) => paragraph.length <= MAX_PARAGRAPH_LENGTH && holdsWords(foldText(paragraph)))
      .some((paragraph) =>
        isIn(
          readMarkdown(paragraph)
            .map(({ html }) => html)
            .join(''),
        ),
      );
  }

  return {
    isEmpty: phrase === '',
    isInTitle: (title: string) => foldText(toLine(title)).includes(phrase),
    /** The less the better: 0 where it stands as whole words, 1 where a word only begins with it. */
    rankTitle(title: string): number {
      const words = spaceWords(foldText(toLine(title)));
      return words.includes(spaced) ? 0 : words.includes(spaced.trimEnd()) ? 1 : 2;
    },
    isInText,
    /** Whether every candidate holds it, without a look at its text. */
    isCertain: matches.at(-1)!.isCertain,
    /** The ids of those pages that may hold it, as far as their words tell, each with the rank of its text. */
    findCandidates(parts: readonly TextPart[]): Map<string, number> {
      const ranks = new Map<string, number>();
      for (const [rank, match] of matches.entries()) {
        for (const { words, entries } of parts) {
          for (const number of match.findCandidates(words)) {
            const entry = entries[number];
            if (entry && !ranks.has(entry.id)) ranks.set(entry.id, rank);
          }
        }
      }
      return ranks;
    },
  };
}

const spaceWords = (folded: string) => ` ${(folded.match(WORD) ?? []).join(' ')} `;
