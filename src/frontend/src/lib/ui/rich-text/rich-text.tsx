import type { Editor } from '@tiptap/core';
import { lazy, type ReactNode, type Ref, Suspense } from 'react';
import { LoadingState } from '../states.js';

/** How the text is stored. */
export type RichTextFormat = 'html' | 'markdown';

/** An image that has its place in the text already, while the server still gets it. */
export type StoredImage = {
  address: string;
  /** Resolves to the address under which the server keeps the image; rejects when it could not be stored. */
  stored: Promise<string>;
};

export type StoreImage = (file: File) => StoredImage;

export type RichTextHandle = {
  /** The present text, for saving. It then counts as reported. */
  read: () => string;
  /**
   * Shows what has become of the text, after reporting what was typed until now. `isUndoable` is for a new text that
   * the user has asked for: they must not undo the work of somebody else.
   */
  replace: (text: string, how?: { isUndoable?: boolean }) => void;
  /** A text in the markup that the editor would write, to be compared with its own. */
  rewrite: (text: string) => string;
  /** Calls `onChange` now if there is anything that it was not told. */
  report: () => void;
  insertImage: (address: string) => void;
  focus: () => void;
  editor: Editor;
};

export type RichTextProps = {
  ref?: Ref<RichTextHandle>;
  /** For screen readers. */
  label: string;
  format: RichTextFormat;
  /** Read once: give each text that is opened a `key` of its own. */
  initialText: string;
  placeholder?: string;
  isReadOnly?: boolean;
  /**
   * Gets what the user has made of the text: a moment after they stop typing, when they leave the editor, and before it
   * goes away. Nothing typed is ever left out.
   */
  onChange?: (text: string) => void;
  /** Without it, no images can be added. */
  storeImage?: StoreImage;
  onPickFromLibrary?: () => void;
  /** Lies over the text while somebody else works on it; nobody can type below it. */
  cover?: ReactNode;
};

const RichTextEditor = lazy(async () => ({
  default: (await import('./rich-text-editor.js')).RichTextEditor,
}));

/** A text with formatting, lists, tables and images, below its toolbar. It fills the place that it is given. */
export function RichText(props: RichTextProps) {
  return (
    <Suspense fallback={<LoadingState />}>
      <RichTextEditor {...props} />
    </Suspense>
  );
}
