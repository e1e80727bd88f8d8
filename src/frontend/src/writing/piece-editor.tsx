/*
 * Lays out the open piece: a header with title and actions, and below it the draft with the pane
 * of brief and results at its side. PieceEditor owns which tab is chosen and whether the pane is
 * wanted, and the callbacks given to `useSteps` change both when a step has something to show or
 * lacks something. On a narrow frame only one of the two sides is visible at a time.
 */
import { ArrowLeft, FileText, PanelRight } from 'lucide-react';
import { useRef, useState } from 'react';
import { SavingNote } from '#lib/documents/saving-note.js';
import { IconButton } from '#lib/ui/button.js';
import { Main } from '#lib/ui/main.js';
import { Notice } from '#lib/ui/notice.js';
import { Split } from '#lib/ui/split.js';
import { useIsNarrow } from '#lib/ui/use-is-narrow.js';
import { showToast } from '#lib/window/toast.js';
import { WritingEditorPane } from './editor-pane.js';
import { PieceMenu } from './piece-menu.js';
import { PiecePane, type PieceTab } from './piece-pane.js';
import { usePiece, useWriting, useWritingState } from './state/use-writing.js';
import type { PieceDocument } from './state/writing-state.js';
import { StepButtons } from './steps/step-buttons.js';
import { useSteps } from './steps/use-steps.js';
import { TitleField } from './title-field.js';

type PieceEditorProps = { document: PieceDocument; isAssistantEditing: boolean };

/** The open piece, and beside it what belongs to it. */
export function PieceEditor({ document, isAssistantEditing }: PieceEditorProps) {
  const writing = useWriting();
  const error = useWritingState((state) => state.error);
  const { refinerHistory, factCheckOutput, finalizeOutput } = usePiece();
  const frame = useRef<HTMLElement>(null);
  const isNarrow = useIsNarrow(frame, 860);
  // The same condition decides in PiecePane whether there is a results tab. Keep the two alike, or
  // the piece could start on a tab that is not offered.
  const hasResults = refinerHistory.length > 0 || factCheckOutput !== null || finalizeOutput !== null;
  // `hasResults` counts only for the first render. Results that come later bring their tab forward
  // through `onFound`.
  const [tab, setTab] = useState<PieceTab>(hasResults ? 'results' : 'brief');
  // Null means that nothing has been chosen yet, and the pane then follows the width: open on a
  // wide frame, closed on a narrow one. Once it is true or false, that choice holds when the width
  // changes.
  const [isPaneWanted, setIsPaneWanted] = useState<boolean | null>(null);
  const isPaneOpen = isPaneWanted ?? !isNarrow;
  const steps = useSteps({
    // Both calls are needed: with the tab alone, the result would stay out of sight where the pane
    // is closed.
    onFound() {
      setTab('results');
      setIsPaneWanted(true);
    },
    // Opens the brief before the message appears, so that the place it speaks of is in view.
    onNeedBrief() {
      setTab('brief');
      setIsPaneWanted(true);
      showToast('Say in the brief what it is about: one line is enough.', 6000);
    },
    // On a wide frame the draft stands beside the pane, so there is no need to close it.
    onShowText: () => isNarrow && setIsPaneWanted(false),
  });
  // A new text is looked at before what is said about it.
  const isPaneAlone = isNarrow && isPaneOpen && !steps.comparison.proposal;
  // What `only` gets below: a narrow frame with the pane open gives 'side', and 'main' as soon as
  // there is a proposal. `isPaneWanted` is not touched by that, so the pane comes back when the
  // proposal is gone. A wide frame gives 'main' with the pane closed, and undefined, which shows
  // both, with it open.
  return (
    <Main ref={frame} className="flex h-full min-w-0 flex-col overflow-y-auto">
      <header className="relative flex flex-wrap items-center gap-x-4 gap-y-2 border-line border-b py-2.5 pr-4 pl-10">
        <IconButton
          label="All pieces"
          size="small"
          className="absolute top-3 left-2"
          onClick={writing.closePiece}
        >
          <ArrowLeft />
        </IconButton>
        <TitleField />
        <div className="flex flex-wrap items-center gap-1.5">
          <SavingNote document={document} />
          <StepButtons steps={steps} />
          <IconButton
            label={isPaneAlone ? 'Show the draft' : 'Brief and results'}
            aria-pressed={isPaneOpen}
            onClick={() => setIsPaneWanted(!isPaneOpen)}
          >
            {isPaneAlone ? <FileText /> : <PanelRight />}
          </IconButton>
          <PieceMenu steps={steps} />
        </div>
      </header>
      {error && (
        <div className="px-4 pt-3">
          <Notice tone="bad" onDismiss={() => writing.state.setState({ error: null })}>
            {error}
          </Notice>
        </div>
      )}
      <div className="fills-rest">
        <Split
          name="writing-notes"
          label="Brief and results"
          isAtEnd
          startWidth={360}
          minWidth={300}
          side={<PiecePane tab={tab} onTab={setTab} steps={steps} />}
          main={<WritingEditorPane {...{ document, steps, isAssistantEditing }} />}
          only={isPaneAlone ? 'side' : isNarrow || !isPaneOpen ? 'main' : undefined}
        />
      </div>
    </Main>
  );
}
