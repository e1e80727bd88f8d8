import { type AnyExtension, Mark, Node } from '@tiptap/core';
import { TaskItem, TaskList } from '@tiptap/extension-list';
import { TableKit } from '@tiptap/extension-table';
import StarterKit from '@tiptap/starter-kit';
import { isLinkAllowed } from '#shared/values/outside-address.js';
import { EditorImage } from './editor-image.js';
import { withEmphasisRules } from './emphasis-rules.js';
import { FORMULA_LINES } from './formula-lines.js';
import { KEPT_ALIGNMENT, KEPT_MARKS } from './kept-marks.js';
import { withNumberRules } from './number-rules.js';
import type { RichTextFormat } from './rich-text.js';
import { AlignedTable } from './table-alignment.js';

/** Pages have buttons and keys for three levels of headings, and none to strike a text out. What they hold stays anyway. */
const OFFERED_LEVELS = 3;

/** What a text may consist of. */
export function createExtensions(format: RichTextFormat): AnyExtension[] {
  const isMarkdown = format === 'markdown';
  return [
    (isMarkdown ? StandardKit : PageKit).configure({
      underline: false,
      link: {
        openOnClick: false,
        HTMLAttributes: { target: '_blank', rel: 'noopener noreferrer' },
        isAllowedUri: isLinkAllowed,
        // "README.md" is a file, although there is a country .md.
        shouldAutoLink: (address) => /^(?:https?:\/\/|www\.|mailto:)/i.test(address),
      },
    }),
    TaskList,
    TaskItem.configure({ nested: true }),
    AlignedTable,
    TableKit.configure({ table: false }),
    EditorImage,
    FORMULA_LINES,
    ...KEPT_MARKS,
    ...(isMarkdown ? [AsWritten, AsWrittenBlock] : [KEPT_ALIGNMENT]),
  ];
}

const StandardKit = StarterKit.extend({
  addExtensions() {
    return (this.parent?.() ?? []).map((extension) => {
      if (extension.name === 'orderedList' && extension instanceof Node) return withNumberRules(extension);
      if (!(extension instanceof Mark)) return extension;
      // By itself, the editor allows no other format within code. Here it may be a link, or bold.
      return extension.name === 'code'
        ? extension.extend({ excludes: 'code' })
        : withEmphasisRules(extension);
    });
  },
});

const PageKit = StandardKit.extend({
  addExtensions() {
    return (this.parent?.() ?? []).map((extension) => {
      if (extension.name === 'strike' && extension instanceof Mark) {
        return extension.extend({ addInputRules: () => [], addKeyboardShortcuts: () => ({}) });
      }
      if (extension.name !== 'heading' || !(extension instanceof Node)) return extension;
      return extension.extend({
        addInputRules() {
          return (this.parent?.() ?? []).slice(0, OFFERED_LEVELS);
        },
        addKeyboardShortcuts() {
          return Object.fromEntries(Object.entries(this.parent?.() ?? {}).slice(0, OFFERED_LEVELS));
        },
      });
    });
  },
});

/** A piece of Markdown that the editor has no form for, such as a tag: shown and saved as it is. */
const AsWritten = Mark.create({
  name: 'asWritten',
  inclusive: false,
  parseHTML: () => [{ tag: 'span[data-as-written]' }],
  renderHTML: () => ['span', { 'data-as-written': '' }, 0],
});

const AsWrittenBlock = Node.create({
  name: 'asWrittenBlock',
  group: 'block',
  content: 'text*',
  marks: '',
  code: true,
  defining: true,
  parseHTML: () => [{ tag: 'pre[data-as-written]', preserveWhitespace: 'full', priority: 60 }],
  renderHTML: () => ['pre', { 'data-as-written': '' }, 0],
});
