import type { LetterForm } from '#shared/texts/letter-forms.js';
import type { TextWriter } from './text-writer.js';
import { readForm, type WordForms } from './word-forms.js';
import type { WordLists } from './word-lists.js';

/** Puts the paragraphs of a Word document below each other, with what stands before the items of its lists. */
export function createWordParagraphs(writer: TextWriter, lists: WordLists, forms: WordForms) {
  let item: { style?: string; list?: string; depth?: string } = {};
  /** Of the sign at the end of the paragraph. Where it is hidden or was deleted, the next one goes on in the same line. */
  let endForm: LetterForm = {};
  let hasText = false;
  let goesOn = false;
  let owesLabel = false;

  function addLabel(): void {
    owesLabel = false;
    const label = lists.next(item);
    if (label) writer.add(`${label} `);
  }

  return {
    open() {
      if (!goesOn) writer.add('\n');
      hasText = goesOn;
      goesOn = false;
      owesLabel = false;
      item = {};
      endForm = {};
    },
    readProperty(name: string, attributes: Record<string, string>) {
      const { val = '' } = attributes;
      if (name === 'pStyle') {
        item.style = val;
        endForm = { ...forms.get(val) };
      } else if (name === 'numId') item.list = val;
      else if (name === 'ilvl') item.depth = val;
      else if (name === 'rStyle') endForm = { ...endForm, ...forms.get(val) };
      else if (name === 'del' || name === 'moveFrom') endForm = { ...endForm, isHidden: true };
      else endForm = readForm(name, attributes, endForm);
    },
    endProperties() {
      if (hasText) return;
      // An item of which nothing is left has no number either.
      if (endForm.isHidden) owesLabel = true;
      else addLabel();
    },
    /** How the letters of the paragraph look as far as they say nothing else. */
    readForm: (): LetterForm => ({ ...forms.get(item.style ?? '') }),
    add(text: string) {
      if (!text) return;
      if (owesLabel) addLabel();
      hasText = true;
      writer.add(text);
    },
    close() {
      if (endForm.isHidden) goesOn = hasText;
      else writer.add('\n');
    },
    /** What follows is in another place, such as the next cell. */
    endPlace() {
      goesOn = false;
    },
  };
}
