/*
 * Mounts an editor into a div once and hands its owner a handle with which to read, replace and
 * rewrite the text. React draws the toolbar, hint and cover around it, while the text itself lives
 * in the editor. Callbacks made at mounting reach later props through `latest`. The handle exists
 * only after the first layout effect, so toolbar and hint wait for a second render.
 */
import { Editor } from '@tiptap/core';
import { useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { createChangeReports } from './change-reports.js';
import { openContent, readContent, replaceContent, rewriteText } from './content.js';
import { createCopySerializer } from './copied-images.js';
import { writeCopiedText } from './copied-text.js';
import { copyAddress } from './copy-address.js';
import { directBlocks } from './direct-blocks.js';
import { EmptyHint } from './empty-hint.js';
import { createExtensions } from './extensions.js';
import { typeFirstLetter } from './first-letter.js';
import { addImageFile } from './new-images.js';
import { createPasteProps } from './paste.js';
import type { RichTextHandle, RichTextProps } from './rich-text.js';
import { RichTextToolbar } from './rich-text-toolbar.js';
import './rich-text.css';

export function RichTextEditor(props: RichTextProps) {
  const { ref, format, placeholder, isReadOnly = false, storeImage, onPickFromLibrary, cover } = props;
  const frame = useRef<HTMLDivElement>(null);
  const latest = useRef(props);
  const [handle, setHandle] = useState<RichTextHandle | null>(null);
  useImperativeHandle(ref, () => handle!, [handle]);
  // Without a list of dependencies this runs after every render, so that `onChange` and
  // `storeImage` are the present ones whenever the editor calls them.
  useLayoutEffect(() => {
    latest.current = props;
  });

  useLayoutEffect(() => {
    // Read once: a later change of format, label, first text or `isReadOnly` does not reach this
    // editor, which needs a new mounting for it.
    const { format, label, initialText, isReadOnly = false } = latest.current;
    const pasteProps = createPasteProps({ format, getStoreImage: () => latest.current.storeImage });
    const editor = new Editor({
      element: frame.current,
      editable: !isReadOnly,
      extensions: createExtensions(format),
      // Typed stars format text, pasted ones stay.
      enablePasteRules: ['link'],
      editorProps: {
        attributes: { role: 'textbox', 'aria-multiline': 'true', 'aria-label': label },
        handleKeyPress: typeFirstLetter,
        decorations: directBlocks,
        clipboardTextSerializer: writeCopiedText,
        ...pasteProps,
        handleDOMEvents: { ...pasteProps.handleDOMEvents, click: copyAddress },
      },
    });
    editor.view.setProps({ clipboardSerializer: createCopySerializer(editor.view) });
    // The first text is set before the reports are created, so opening is not taken for a change
    // by the user.
    openContent(editor, initialText, format);
    const read = () => readContent(editor, format);
    const reports = createChangeReports(editor, () => latest.current.onChange?.(read()));
    setHandle({
      editor,
      read: () => {
        reports.settle();
        return read();
      },
      replace: (text, how) => {
        // What was typed just before belongs to the old text, and has to be reported while the
        // editor still holds it.
        reports.reportNow();
        replaceContent(editor, text, format, how);
      },
      rewrite: (text) => rewriteText(editor.schema, text, format),
      report: reports.reportNow,
      insertImage: (src) => editor.chain().focus().setImage({ src }).run(),
      focus: () => editor.view.focus(),
    });
    return () => {
      // Stopped before the editor is destroyed, because a report reads the text from it.
      reports.stop();
      editor.destroy();
    };
  }, []);

  const editor = handle?.editor ?? null;
  // Both `!` hold: the toolbar gets this function only along with `storeImage`, and draws no
  // button before there is a handle.
  const insertFile = (file: File) =>
    handle!.insertImage(addImageFile(handle!.editor.view, file, storeImage!, format));

  return (
    <div className="flex h-full min-h-0 flex-col">
      {!isReadOnly && (
        <div inert={Boolean(cover)} className="@container shrink-0 inert:opacity-50">
          <RichTextToolbar
            editor={editor}
            onImageSelect={storeImage && insertFile}
            onPickFromLibrary={onPickFromLibrary}
          />
        </div>
      )}
      <div className="relative min-h-0 flex-1">
        <div ref={frame} inert={Boolean(cover)} className="rich-text h-full overflow-y-auto" />
        {editor && placeholder && <EmptyHint editor={editor} text={placeholder} />}
        {cover && (
          <div role="status" className="absolute inset-0 grid place-items-center bg-ground/80">
            {cover}
          </div>
        )}
      </div>
    </div>
  );
}
