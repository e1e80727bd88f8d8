/*
 * Lays out the draft editor for one piece, with whatever must lie over it at the moment. The
 * handle of the rich text goes to the document, and its inner editor goes into local state for the
 * image hover bar. At most one cover is shown: assistant editing wins over a rewrite, that over
 * left words, and a slow opening comes last. A comparison with a proposal is drawn above the
 * editor, which is inert meanwhile.
 */
import type { Editor } from '@tiptap/core';
import { useCallback, useState } from 'react';
import { RichText, type RichTextHandle } from '#lib/ui/rich-text/rich-text.js';
import { LoadingState } from '#lib/ui/states.js';
import { useLeftWords } from '#lib/work/left-words.js';
import { useLasting } from '#lib/work/use-lasting.js';
import { ImageHoverBar } from '../media-library/image-hover-bar.js';
import { mediaImageAddress } from '../media-library/media-image.js';
import { MediaLibraryPicker } from '../media-library/media-library-picker.js';
import { ComparisonCover } from './compare/comparison-cover.js';
import { AssistantCover, LeftWordsCover, RewritingCover } from './editor-cover.js';
import { useWriting, useWritingState } from './state/use-writing.js';
import { nameStep } from './state/writing-requests.js';
import { isRewritten, type PieceDocument } from './state/writing-state.js';
import type { Steps } from './steps/use-steps.js';
import { storeWritingImage } from './store-writing-image.js';

type WritingEditorPaneProps = { document: PieceDocument; steps: Steps; isAssistantEditing: boolean };

/** The draft, and over it another one that could take its place. */
export function WritingEditorPane({ document, steps, isAssistantEditing }: WritingEditorPaneProps) {
  const writing = useWriting();
  // Asked for this document's id, so a rewrite of another piece does not cover this one.
  const isCovered = useWritingState((state) => isRewritten(state, document.id()));
  // The step name is the one RewritingCover listens to, so these are the words left by this
  // piece's draft step.
  const leftWords = useLeftWords([nameStep('draft', document.id())]);
  const isEditedLong = useLasting(isAssistantEditing);
  const isOpeningSlowly = useLasting(useWritingState(({ openingId }) => openingId !== null));
  const [isPicking, setIsPicking] = useState(false);
  // State and not a ref, because ImageHoverBar has to render again once the editor exists.
  const [editor, setEditor] = useState<Editor | null>(null);
  // React calls a changed ref callback with null and then with the handle. Without useCallback
  // each render would detach and attach the document again; now only another document does.
  const attach = useCallback(
    (handle: RichTextHandle | null) => {
      // On unmount the handle is null, which clears both the document's hold and the hover bar's
      // editor.
      document.attach(handle);
      setEditor(handle?.editor ?? null);
    },
    [document],
  );
  const { comparison } = steps;
  // The initial text comes from getState(), which does not subscribe, so a change of the stored
  // draft does not by itself render the pane again.
  return (
    <div className="relative min-h-0 flex-1">
      <div inert={comparison.proposal !== null} className="h-full">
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
            ) : leftWords ? (
              <LeftWordsCover words={leftWords} />
            ) : isOpeningSlowly ? (
              <LoadingState />
            ) : null
          }
        />
      </div>
      <ImageHoverBar editor={editor} />
      {comparison.proposal && (
        <ComparisonCover
          comparison={comparison}
          proposal={comparison.proposal}
          onApply={steps.applyComparison}
          onClose={steps.closeComparison}
          onRefuse={() => void steps.refuseComparison()}
        />
      )}
      <MediaLibraryPicker
        open={isPicking}
        onClose={() => setIsPicking(false)}
        onSelect={(image) => {
          setIsPicking(false);
          // The handle is looked up at the moment of choosing; with none, no image is inserted.
          writing.editor.getHandle()?.insertImage(mediaImageAddress(image));
        }}
      />
    </div>
  );
}
