import { type Editor, getHTMLFromFragment } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { DOMParser as DocumentParser, type Node, type Schema } from '@tiptap/pm/model';
import { EditorState, Selection, type Transaction } from '@tiptap/pm/state';
import { hideData } from '#shared/markdown/hide-data.js';
import { markdownToHtml } from '../../markdown/markdown-to-html.js';
import { writeMarkdown } from './markdown-writer.js';
import { type OpenedText, openMarkdown } from './opened-text.js';
import { readHtml } from './read-html.js';
import { rewriteDocument } from './rewrite-node.js';
import type { RichTextFormat } from './rich-text.js';
import { writeDocument } from './write-document.js';

/** Markdown may hold tags too, but hardly ever from its first letter to its last. */
const HTML = /^\s*<[a-z].*>\s*$/is;

/** Code, tags, and blanks before others. */
const OUTSIDE_TEXT = /<(pre|code)\b.*?<\/\1>|<(?:"[^"]*"|[^">])*>| (?= )/gs;

/** What each editor of Markdown shows, or has shown until the user went on writing. */
const openedTexts = new WeakMap<Editor, OpenedText>();

/** The text as it is stored; empty when there is nothing in it. */
export function readContent(editor: Editor, format: RichTextFormat): string {
  if (editor.isEmpty) return '';
  if (format === 'html') return holdBlanks(editor.getHTML());
  return writeDocument(editor.state.doc, openedTexts.get(editor)!);
}

/** Readers of HTML show one of several blanks side by side. Those in code and within tags stay as they are. */
function holdBlanks(html: string): string {
  if (!html.includes('  ')) return html;
  const { text, restore } = hideData(html);
  return restore(text.replace(OUTSIDE_TEXT, (part) => (part === ' ' ? '&nbsp;' : part)));
}

/** The text that an editor begins with. */
export function openContent(editor: Editor, text: string, format: RichTextFormat): void {
  startAfresh(editor, { doc: loadText(editor, text, format) });
}

/** Puts the editor in a new state, in which nothing that was done before can be undone. */
function startAfresh(
  { state, view }: Editor,
  content: Pick<Transaction, 'doc'> & Partial<Transaction>,
): void {
  const { doc, selection } = content;
  view.updateState(EditorState.create({ doc, selection, plugins: state.plugins }));
  // `updateState` alone tells the toolbar and the like nothing of the new state; an empty change does.
  view.dispatch(view.state.tr.setMeta('preventUpdate', true).setMeta('addToHistory', false));
}

type Replacement = {
  /** The user has asked for the new text, and can take it back like any other change. */
  isUndoable?: boolean;
};

/**
 * Shows what has become of the text. That is no typing, so nothing is reported. The cursor stays at its place, and what
 * the user has typed before can still be undone: only what differs is touched.
 */
export function replaceContent(
  editor: Editor,
  text: string,
  format: RichTextFormat,
  { isUndoable = false }: Replacement = {},
): void {
  const { state, view } = editor;
  const doc = loadText(editor, text, format);
  const { tr } = state;
  rewriteDocument(tr, doc);
  tr.setMeta('preventUpdate', true);
  if (isUndoable) {
    view.dispatch(closeHistory(tr));
    // What is typed next is a step of its own when the user undoes it.
    view.dispatch(closeHistory(view.state.tr).setMeta('preventUpdate', true));
  } else if (measureReplaced(tr) > state.doc.content.size / 2) {
    // This is nearly another text, and undoing would put pieces of the old one into it.
    const place = doc.resolve(Math.min(tr.selection.from, doc.content.size));
    startAfresh(editor, { doc, selection: Selection.near(place) });
  } else view.dispatch(tr.setMeta('addToHistory', false));
}

function measureReplaced({ mapping }: Transaction): number {
  let size = 0;
  for (const map of mapping.maps) {
    map.forEach((start, end) => {
      size += end - start;
    });
  }
  return size;
}

/** The text in the editor's own markup: texts that differ only in their markup become the same. */
export function rewriteText(schema: Schema, text: string, format: RichTextFormat): string {
  if (format === 'markdown') return writeMarkdown(openMarkdown(schema, text).doc);
  return getHTMLFromFragment(parsePage(schema, text).content, schema);
}

function loadText(editor: Editor, text: string, format: RichTextFormat): Node {
  if (format === 'html') return parsePage(editor.schema, text);
  const opened = openMarkdown(editor.schema, text);
  openedTexts.set(editor, opened);
  return opened.doc;
}

/** Some pages are stored as Markdown, by imports and by the assistant. */
function parsePage(schema: Schema, text: string): Node {
  return DocumentParser.fromSchema(schema).parse(readHtml(HTML.test(text) ? text : markdownToHtml(text)));
}
