import type { Editor } from '@tiptap/core';
import { useCallback, useState } from 'react';
import { withoutPageKey } from '../lib/page-key.js';
import { RichText, type RichTextHandle } from '../lib/ui/rich-text/rich-text.js';
import { LoadingState } from '../lib/ui/states.js';
import { useLasting } from '../lib/use-lasting.js';
import { ImageHoverBar } from '../media-library/image-hover-bar.js';
import { mediaImageUrl } from '../media-library/media-image.js';
import { MediaLibraryPicker } from '../media-library/media-library-picker.js';
import { AssistantCover, RewritingCover } from './editor-cover.js';
import { ResultPanels } from './panels/result-panels.js';
import { useWriting, useWritingState } from './state/use-writing.js';
import { isRewritten, type PieceDocument } from './state/writing-state.js';
import type { Steps } from './steps/use-steps.js';
import { storeWritingImage } from './store-writing-image.js';

type WritingEditorPaneProps = { document: PieceDocument; steps: Steps; isAssistantEditing: boolean };

/** The draft, and below it what the steps have found. */
export function WritingEditorPane({ document, steps, isAssistantEditing }: WritingEditorPaneProps) {
  const writing = useWriting();
  const isCovered = useWritingState((state) => isRewritten(state, document.id()));
  const isEditedLong = useLasting(isAssistantEditing);
  const isOpeningSlowly = useLasting(useWritingState(({ openingId }) => openingId !== null));
  const [isPicking, setIsPicking] = useState(false);
  const [editor, setEditor] = useState<Editor | null>(null);
  const attach = useCallback(
    (handle: RichTextHandle | null) => {
      document.attach(handle);
      setEditor(handle?.editor ?? null);
    },
    [document],
  );
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="min-h-48 flex-1 [&_.rich-text-toolbar]:px-4">
        <RichText
          ref={attach}
          label="Draft"
          format="markdown"
          initialText={document.state.getState().item.draft}
          placeholder="Write here, or fill in the brief and let a model write the first draft."
          onChange={document.noteTyping}
          storeImage={(file) => storeWritingImage(file, (error) => writing.state.setState({ error }))}
          onPickFromLibrary={() => setIsPicking(true)}
          cover={
            isEditedLong ? (
              <AssistantCover />
            ) : isCovered ? (
              <RewritingCover />
            ) : isOpeningSlowly ? (
              <LoadingState />
            ) : null
          }
        />
      </div>
      <ImageHoverBar editor={editor} />
      <ResultPanels steps={steps} />
      <MediaLibraryPicker
        open={isPicking}
        onClose={() => setIsPicking(false)}
        onSelect={(image) => {
          setIsPicking(false);
          writing.editor.getHandle()?.insertImage(withoutPageKey(mediaImageUrl(image)));
        }}
      />
    </div>
  );
}
