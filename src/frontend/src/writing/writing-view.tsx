import { PenLine } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { Split } from '../lib/ui/split.js';
import { EmptyState, LoadingState } from '../lib/ui/states.js';
import { useIsNarrow } from '../lib/ui/use-is-narrow.js';
import { PieceEditor } from './piece-editor.js';
import { PieceListPanel } from './piece-list-panel.js';
import { useWriting, useWritingState, WritingContext } from './state/use-writing.js';
import { createWriting } from './state/writing.js';
import { useAssistantEdits } from './use-assistant-edits.js';

/** The writing studio: blog posts and press releases, from the brief to the text that can be published. */
export function WritingView() {
  const [writing] = useState(createWriting);
  useEffect(() => writing.start(), [writing]);
  const editedId = useAssistantEdits(writing);
  const open = writing.state((state) => state.open);
  const error = writing.state((state) => state.error);
  const frame = useRef<HTMLElement>(null);
  const isNarrow = useIsNarrow(frame, 1000);
  const [isListWanted, setIsListWanted] = useState(false);
  // Whoever has chosen a piece wants to see it.
  useEffect(() => {
    if (open) setIsListWanted(false);
  }, [open]);

  const isListShown = !open || isListWanted;
  const isListAlone = isNarrow && !open;
  return (
    <WritingContext value={writing}>
      <main ref={frame} className="h-full">
        <Split
          name="writing-pieces"
          label="Pieces"
          startWidth={300}
          maxWidth={420}
          side={
            <PieceListPanel
              error={isListAlone ? error : null}
              whenEmpty={isListAlone && <FirstSteps />}
              onOpen={() => setIsListWanted(false)}
            />
          }
          main={
            open ? (
              <PieceEditor
                key={open.key}
                document={open}
                isAssistantEditing={editedId === open.id()}
                onBack={isNarrow ? () => setIsListWanted(true) : undefined}
              />
            ) : (
              <NoPiece />
            )
          }
          only={isNarrow ? (isListShown ? 'side' : 'main') : undefined}
        />
      </main>
    </WritingContext>
  );
}

function NoPiece() {
  const isOpening = useWritingState((state) => state.openingId !== null);
  const error = useWritingState((state) => state.error);
  if (isOpening) return <LoadingState />;
  return (
    <div className="grid h-full place-content-center gap-6 p-6">
      {error && <Notice tone="bad">{error}</Notice>}
      <FirstSteps />
    </div>
  );
}

function FirstSteps() {
  const writing = useWriting();
  return (
    <EmptyState
      icon={<PenLine />}
      title="What do you want to write?"
      hint="Begin with a brief and your sources. A model can draft, refine and check the facts, and every change is yours to accept."
      action={
        <div className="flex flex-wrap justify-center gap-2">
          <Button look="primary" onClick={() => void writing.createPiece('blog')}>
            New blog post
          </Button>
          <Button onClick={() => void writing.createPiece('press_release')}>New press release</Button>
        </div>
      }
    />
  );
}
