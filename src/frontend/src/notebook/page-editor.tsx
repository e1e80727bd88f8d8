/*
 * Shows the open page with its title, the rich text editor, a bar for images and a picker for the
 * media library. The editor's handle is given to the page document, which also hears of typing
 * through noteTyping. The text is read from the document without subscribing, so typing does not
 * render this component again by that way. Focus and changes in the editor tell the notebook to
 * stay on this page.
 */
import type { Editor } from '@tiptap/core';
import { type MouseEvent, useCallback, useRef, useState } from 'react';
import { EditingSign } from '#lib/sun/editing-sign.js';
import type { RichTextHandle } from '#lib/ui/rich-text/rich-text.js';
import { RichTextEditor } from '#lib/ui/rich-text/rich-text-editor.js';
import { ImageHoverBar } from '../media-library/image-hover-bar.js';
import { mediaImageAddress } from '../media-library/media-image.js';
import { MediaLibraryPicker } from '../media-library/media-library-picker.js';
import type { Notebook } from './notebook.js';
import type { PageDocument } from './page-document.js';
import { storePageImage } from './page-images.js';
import { PageTitle } from './page-title.js';

/** Imported notes name each other by their files. */
const PAGE_LINK = /^(?![a-z][a-z\d+.-]*:|\/\/).*\.md(?:#.*)?$/i;

type PageEditorProps = { notebook: Notebook; page: PageDocument; isAssistantEditing: boolean };

/** The open page. Give each its own: what was typed last is saved when the editor goes. */
export function PageEditor({ notebook, page, isAssistantEditing }: PageEditorProps) {
  const text = useRef<RichTextHandle>(null);
  // Kept as state beside the ref, because the image bar has to render again once the editor is
  // there.
  const [editor, setEditor] = useState<Editor | null>(null);
  const [isPicking, setIsPicking] = useState(false);
  // React calls a ref function with null and then with the handle whenever the function itself
  // changes. Without useCallback, each render would detach the page and add the listeners once
  // more.
  const attach = useCallback(
    (handle: RichTextHandle | null) => {
      text.current = handle;
      page.attach(handle);
      setEditor(handle?.editor ?? null);
      handle?.editor.on('focus', notebook.stay).on('update', notebook.stay);
      if (notebook.state.getState().isNew) handle?.focus();
    },
    [notebook, page],
  );
  const followLink = (event: MouseEvent) => {
    // The attribute is the address as written. The href property would be resolved against the
    // window's address and get a scheme, which PAGE_LINK refuses. A click outside a link gives '',
    // which fails the test too.
    const address = (event.target as Element).closest('a')?.getAttribute('href') ?? '';
    if (!(event.ctrlKey || event.metaKey) || !PAGE_LINK.test(address)) return;
    // This runs in the capture phase, so the click is stopped before it reaches the editor.
    event.preventDefault();
    event.stopPropagation();
    void notebook.openLink(address);
  };
  return (
    <>
      <div className="mx-auto w-full max-w-[46rem] px-8 pt-6 pb-2">
        <PageTitle notebook={notebook} page={page} onEnter={() => text.current?.focus()} />
      </div>
      {/* A click alone puts the cursor into the link. */}
      <div className="fills-rest" onClickCapture={followLink}>
        <RichTextEditor
          ref={attach}
          label="Page"
          format="html"
          initialText={page.state.getState().item.content}
          placeholder="Start typing or paste content here..."
          onChange={page.noteTyping}
          storeImage={storePageImage}
          onPickFromLibrary={() => setIsPicking(true)}
          cover={
            isAssistantEditing && (
              <EditingSign>The page will refresh once Lumora finishes writing.</EditingSign>
            )
          }
        />
      </div>
      <ImageHoverBar editor={editor} />
      <MediaLibraryPicker
        open={isPicking}
        onClose={() => setIsPicking(false)}
        onSelect={(image) => {
          // If the editor has gone meanwhile, the handle is null and nothing is inserted.
          setIsPicking(false);
          text.current?.insertImage(mediaImageAddress(image));
        }}
      />
    </>
  );
}
