import { Extension, Mark } from '@tiptap/core';

/** What no button makes and imported, published and pasted texts hold all the same: "10³ m²" must not become "103 m2". */
export const KEPT_TAGS = ['sub', 'sup', 'ins', 'u', 'mark', 'kbd', 'small', 'abbr'];

/** Some programs raise a number or underline a word by its style alone. */
const STYLES: Record<string, string> = {
  sub: 'vertical-align=sub',
  sup: 'vertical-align=super',
  u: 'text-decoration=underline',
};

export const KEPT_MARKS = KEPT_TAGS.map((tag) =>
  Mark.create({
    name: tag,
    // What is typed behind a raised number is none.
    inclusive: false,
    addAttributes: () => (tag === 'abbr' ? { title: { default: null } } : {}),
    parseHTML: () => [{ tag }, ...(STYLES[tag] ? [{ style: STYLES[tag] }] : [])],
    renderHTML: ({ HTMLAttributes }) => [tag, HTMLAttributes, 0],
  }),
);

/** Where imported and pasted paragraphs stand. Markdown has no word for it, so only pages keep it. */
export const KEPT_ALIGNMENT = Extension.create({
  name: 'keptAlignment',
  addGlobalAttributes: () => [
    {
      types: ['paragraph', 'heading'],
      attributes: {
        align: {
          default: null,
          parseHTML: (element) =>
            /^(?:center|right|justify)$/.exec(
              element.style.textAlign || element.getAttribute('align') || '',
            )?.[0] ?? null,
          renderHTML: ({ align }) => (align ? { style: `text-align: ${align}` } : {}),
        },
      },
    },
  ],
});
