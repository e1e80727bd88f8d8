import { type Editor, getHTMLFromFragment } from '@tiptap/core';
import { DOMParser as DocumentParser, type Node, type Schema } from '@tiptap/pm/model';
import { EditorState, TextSelection } from '@tiptap/pm/state';
import { markdownToHtml } from '../../markdown/markdown-to-html.js';
import { writeMarkdown } from './markdown-writer.js';
import type { RichTextFormat } from './rich-text.js';

/** Markdown may hold tags too, but hardly ever from its first letter to its last. */
const HTML = /^\s*<[a-z].*>\s*$/is;

/** The text as it is stored; empty when there is nothing in it. */
export function readContent(editor: Editor, format: RichTextFormat): string {
  if (editor.isEmpty) return '';
  return format === 'markdown' ? writeMarkdown(editor.state.doc) : editor.getHTML();
}

/**
 * Shows another text. That is no change by the user: nothing is reported, and undoing does not lead back into the text
 * before. The cursor stays at its place in what both texts share.
 */
export function replaceContent(editor: Editor, text: string, format: RichTextFormat): void {
  const { state, view } = editor;
  const doc = parseContent(state.schema, text, format);
  const cursor = TextSelection.near(doc.resolve(followCursor(state.selection.head, state.doc, doc)));
  view.updateState(EditorState.create({ doc, selection: cursor, plugins: state.plugins }));
  // Lets the editor's parts see the new state.
  view.dispatch(view.state.tr.setMeta('preventUpdate', true).setMeta('addToHistory', false));
}

export function rewriteText(editor: Editor, text: string, format: RichTextFormat): string {
  const doc = parseContent(editor.schema, text, format);
  return format === 'markdown' ? writeMarkdown(doc) : getHTMLFromFragment(doc.content, editor.schema);
}

function parseContent(schema: Schema, text: string, format: RichTextFormat): Node {
  // Some pages are stored as Markdown, by imports and by the assistant.
  const html = format === 'html' && HTML.test(text) ? text : markdownToHtml(text);
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // An item of the editor's lists begins with a paragraph, and would be taken apart without.
  for (const block of body.querySelectorAll(
    'li > :is(ul, ol, h1, h2, h3, h4, h5, h6, pre, blockquote, table)',
  )) {
    const isFirst = !block.previousElementSibling && !block.previousSibling?.textContent?.trim();
    if (isFirst) block.before(document.createElement('p'));
  }
  return DocumentParser.fromSchema(schema).parse(body);
}

function followCursor(cursor: number, before: Node, after: Node): number {
  const start = before.content.findDiffStart(after.content);
  const end = before.content.findDiffEnd(after.content);
  if (start === null || !end || cursor <= start) return Math.min(cursor, after.content.size);
  return cursor >= end.a ? Math.max(start, cursor + end.b - end.a) : start;
}
