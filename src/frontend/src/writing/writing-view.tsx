import { useEffect, useState } from 'react';
import { useNavigation } from '#lib/window/navigation.js';
import { PieceEditor } from './piece-editor.js';
import { PieceShelf } from './shelf/piece-shelf.js';
import { WritingContext } from './state/use-writing.js';
import { createWriting } from './state/writing.js';
import { useAssistantEdits } from './use-assistant-edits.js';

/** The writing studio: blog posts and press releases, from the first note to the text that can be published. */
export function WritingView() {
  const [writing] = useState(createWriting);
  useEffect(() => writing.start(), [writing]);
  // A search may have led to one of them.
  const wantedId = useNavigation(({ initialSection }) => initialSection);
  useEffect(() => {
    if (wantedId) void writing.openPiece(wantedId);
  }, [writing, wantedId]);
  const editedId = useAssistantEdits(writing);
  const open = writing.state((state) => state.open);
  return (
    <WritingContext value={writing}>
      {open ? (
        <PieceEditor key={open.key} document={open} isAssistantEditing={editedId === open.id()} />
      ) : (
        <PieceShelf />
      )}
    </WritingContext>
  );
}
