/*
 * Draws the buttons that format a rich text, and nothing while there is no editor. Each group of
 * formats reads its states from the editor and runs the format's own toggle on a chain that
 * focuses the text first. Without `onImageSelect` neither picture button appears, even if
 * `onPickFromLibrary` is given.
 */
import type { Editor } from '@tiptap/core';
import { useEditorState } from '@tiptap/react';
import { Image, Images } from 'lucide-react';
import { Toolbar } from 'radix-ui';
import { useRef } from 'react';
import { LinkButton } from './link-button.js';
import { CODE, EMPHASIS, HEADINGS, LISTS, readFormatState, type TextFormat } from './text-formats.js';
import { ToolbarButton } from './toolbar-button.js';

type RichTextToolbarProps = {
  editor: Editor | null;
  onImageSelect?: (file: File) => void;
  onPickFromLibrary?: () => void;
};

/** The row of buttons above a rich text. Each gives the focus back to the text. */
export function RichTextToolbar({ editor, onImageSelect, onPickFromLibrary }: RichTextToolbarProps) {
  // The file input is hidden, so the image button clicks it through this ref.
  const chooser = useRef<HTMLInputElement>(null);
  if (!editor) return null;
  return (
    <Toolbar.Root
      aria-label="Formatting"
      // The text keeps its selection while buttons are pressed.
      onMouseDown={(event) => event.preventDefault()}
      className="rich-text-toolbar flex flex-wrap items-center gap-0.5 border-line border-b py-1"
    >
      <FormatButtons editor={editor} formats={EMPHASIS} />
      <Separator />
      <FormatButtons editor={editor} formats={HEADINGS} />
      <Separator />
      <FormatButtons editor={editor} formats={LISTS} />
      <Separator />
      <LinkButton editor={editor} />
      {onImageSelect && (
        <ToolbarButton label="Insert Image" onClick={() => chooser.current!.click()}>
          <Image />
        </ToolbarButton>
      )}
      {onImageSelect && onPickFromLibrary && (
        <ToolbarButton label="Insert from Media Library" onClick={onPickFromLibrary}>
          <Images />
        </ToolbarButton>
      )}
      <Separator />
      <FormatButtons editor={editor} formats={CODE} />
      <input
        ref={chooser}
        hidden
        type="file"
        accept="image/*"
        onChange={({ target }) => {
          // `files` can be null or empty. The `accept` attribute is just a hint to the file
          // dialog, which may let other files through, so the type is checked again.
          const [file] = target.files ?? [];
          if (file?.type.startsWith('image/')) onImageSelect?.(file);
          // The same file can then be chosen again.
          target.value = '';
        }}
      />
    </Toolbar.Root>
  );
}

function FormatButtons({ editor, formats }: { editor: Editor; formats: TextFormat[] }) {
  // The states stand in the order of `formats` and are matched by index below. The selector runs
  // as the editor changes, but the buttons are drawn again only when one of its results differs.
  const states = useEditorState({
    editor,
    selector: ({ editor }) => formats.map((format) => readFormatState(editor, format)),
  });
  return formats.map(({ label, face, toggle }, index) => (
    <ToolbarButton
      key={label}
      label={label}
      isOn={states[index]!.isOn}
      disabled={!states[index]!.isPossible}
      onClick={() => toggle(editor.chain().focus()).run()}
    >
      {face}
    </ToolbarButton>
  ));
}

function Separator() {
  return <Toolbar.Separator className="mx-1 h-5 w-px bg-line" />;
}
