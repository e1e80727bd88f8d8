import { ArrowLeft, SlidersHorizontal } from 'lucide-react';
import { useRef, useState } from 'react';
import { classNames } from '../lib/class-names.js';
import { SavingNote } from '../lib/documents/saving-note.js';
import { IconButton } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { Split } from '../lib/ui/split.js';
import { useIsNarrow } from '../lib/ui/use-is-narrow.js';
import { WritingEditorPane } from './editor-pane.js';
import { PieceMenu } from './piece-menu.js';
import { PieceSettings } from './piece-settings.js';
import { useWriting, useWritingState } from './state/use-writing.js';
import type { PieceDocument } from './state/writing-state.js';
import { StepButtons } from './steps/step-buttons.js';
import { useSteps } from './steps/use-steps.js';
import { TitleField } from './title-field.js';

type PieceEditorProps = {
  document: PieceDocument;
  isAssistantEditing: boolean;
  /** Where the list has no room beside it. */
  onBack?: () => void;
};

/** The open piece. */
export function PieceEditor({ document, isAssistantEditing, onBack }: PieceEditorProps) {
  const writing = useWriting();
  const error = useWritingState((state) => state.error);
  const steps = useSteps();
  const frame = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(frame, 860);
  const [isSettingUp, setIsSettingUp] = useState(false);

  const editor = <WritingEditorPane {...{ document, steps, isAssistantEditing }} />;
  return (
    <div ref={frame} className="flex h-full min-w-0 flex-1 flex-col">
      <header
        className={classNames(
          'relative flex flex-wrap items-start gap-x-4 gap-y-3 border-line border-b py-3 pr-4',
          onBack ? 'pl-10' : 'pl-4',
        )}
      >
        {onBack && (
          <IconButton label="All pieces" size="small" className="absolute top-3.5 left-2" onClick={onBack}>
            <ArrowLeft />
          </IconButton>
        )}
        <TitleField />
        <div className="flex flex-wrap items-center gap-1.5">
          <SavingNote document={document} />
          <StepButtons steps={steps} />
          {isNarrow && (
            <IconButton
              label={isSettingUp ? 'Show the draft' : 'Brief and sources'}
              aria-pressed={isSettingUp}
              onClick={() => setIsSettingUp(!isSettingUp)}
            >
              <SlidersHorizontal />
            </IconButton>
          )}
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
      <div className="min-h-0 flex-1">
        <Split
          name="writing-settings"
          label="Settings"
          isAtEnd
          startWidth={340}
          minWidth={280}
          side={<PieceSettings />}
          main={editor}
          only={isNarrow ? (isSettingUp ? 'side' : 'main') : undefined}
        />
      </div>
    </div>
  );
}
