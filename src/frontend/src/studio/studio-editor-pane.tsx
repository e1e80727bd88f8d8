/*
 * Connects the rich text editor to the studio and lays out the result panels and image tools
 * around it. The text is handed over once, when the editor attaches; from then on the editor owns
 * it and reports changes through `noteTyping`, tagged with the piece they belong to. Covers lie
 * over the editor while something else is at work on the draft or another piece loads.
 */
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
import { isRewritten } from './state/studio-state.js';
import { useStudio, useStudioState } from './state/use-studio.js';
import type { Steps } from './steps/use-steps.js';
import { storeStudioImage } from './store-studio-image.js';

type StudioEditorPaneProps = { pieceId: string; steps: Steps; isAssistantEditing: boolean };

/** The draft, and below it what the steps have found. */
export function StudioEditorPane({ pieceId, steps, isAssistantEditing }: StudioEditorPaneProps) {
  const studio = useStudio();
  const isCovered = useStudioState((state) => isRewritten(state, pieceId));
  const isEditedLong = useLasting(isAssistantEditing);
  // Set while any piece is on its way. Of the three covers this one comes last: the assistant's
  // goes before the rewriting one, and that before loading.
  const isOpeningSlowly = useLasting(useStudioState(({ openingId }) => openingId !== null));
  const [isPicking, setIsPicking] = useState(false);
  // Kept in state, not in a ref, so that the hover bar renders again once the editor exists.
  const [editor, setEditor] = useState<Editor | null>(null);
  // Must stay the same function between renders: React would otherwise detach and attach the
  // editor each time, and set its text anew.
  const attach = useCallback(
    (handle: RichTextHandle | null) => {
      // Read without subscribing, so typing does not render the pane again. On unmounting, the
      // handle is null and is passed on as such.
      studio.editor.attach(handle, studio.state.getState().piece?.draft ?? '');
      setEditor(handle?.editor ?? null);
      // `noteTyping` hears of changes only after a pause; this shows at the first keystroke that
      // something is unsaved.
      handle?.editor.on('update', () => studio.state.setState({ saving: 'pending' }));
    },
    [studio],
  );
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="min-h-48 flex-1 [&_.rich-text-toolbar]:px-4">
        <RichText
          ref={attach}
          label="Draft"
          format="markdown"
          initialText={studio.state.getState().piece?.draft ?? ''}
          placeholder="Write here, or fill in the brief and let a model write the first draft."
          onChange={(text) => studio.noteTyping(pieceId, text)}
          storeImage={(file) => storeStudioImage(file, (error) => studio.state.setState({ error }))}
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
          // The handle is looked up at the moment of choosing, and may be gone by then, in which
          // case nothing is inserted.
          studio.editor.getHandle()?.insertImage(withoutPageKey(mediaImageUrl(image)));
        }}
      />
    </div>
  );
}
