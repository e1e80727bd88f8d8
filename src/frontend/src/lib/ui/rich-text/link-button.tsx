import type { Editor } from '@tiptap/core';
import { useEditorState } from '@tiptap/react';
import { Link } from 'lucide-react';
import { useEffect, useState } from 'react';
import { AddLinkDialog } from './add-link-dialog.js';
import { ToolbarButton } from './toolbar-button.js';

/** Links the selected text, changes the link at the cursor, or inserts a new one. */
export function LinkButton({ editor }: { editor: Editor }) {
  const [isAsking, setIsAsking] = useState(false);
  const isOn = useEditorState({ editor, selector: ({ editor }) => editor.isActive('link') });

  useEffect(() => {
    const text = editor.view.dom;
    const askOnKey = (event: KeyboardEvent) => {
      if (event.key !== 'k' || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      setIsAsking(true);
    };
    text.addEventListener('keydown', askOnKey);
    return () => text.removeEventListener('keydown', askOnKey);
  }, [editor]);

  const { from, to } = editor.state.selection;
  return (
    <>
      <ToolbarButton
        label="Insert Link"
        isOn={isOn}
        onClick={() => {
          // The dialog later gives the focus back to where it is now, which shall be the text.
          editor.view.focus();
          setIsAsking(true);
        }}
      >
        <Link />
      </ToolbarButton>
      <AddLinkDialog
        isOpen={isAsking}
        initialText={isAsking ? editor.state.doc.textBetween(from, to, ' ') : ''}
        initialUrl={isAsking ? (editor.getAttributes('link').href ?? '') : ''}
        onClose={() => setIsAsking(false)}
        onConfirm={(text, url) => setLink(editor, text, url)}
      />
    </>
  );
}

function setLink(editor: Editor, text: string, href: string): void {
  const { selection } = editor.state;
  const commands = editor.chain();
  if (editor.isActive('link')) {
    // The selection stays as it was, or the next letter would replace the whole link.
    commands.extendMarkRange('link').setLink({ href }).setTextSelection(selection);
  } else if (!selection.empty) {
    commands.setLink({ href });
  } else {
    // The link is inserted as a node, because a text would be read as HTML. What is typed next is no part of it.
    const link = { type: 'text', text, marks: [{ type: 'link', attrs: { href } }] };
    commands.insertContent(link).unsetMark('link');
  }
  commands.run();
}
