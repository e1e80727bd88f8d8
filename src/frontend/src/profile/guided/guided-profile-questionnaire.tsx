/*
 * Runs a dialog over the whole window in which the user answers the questions of the profile. One
 * profile object from useGuidedProfile goes to the header, the three views and the suggestion
 * listeners, so they all read and change the same answers. The current view and the place among
 * the questions are held here, and the views ask for a change of either through callbacks. A view
 * that closes goes through profile.leave, while applying closes only after a save that succeeded.
 */
import { Dialog } from 'radix-ui';
import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { GuidedHeader } from './guided-header.js';
import { GuidedOverview } from './guided-overview.js';
import { GuidedReview } from './guided-review.js';
import { GuidedStep } from './guided-step.js';
import { SuggestedAnswer } from './suggest-answer.js';
import { useGuidedProfile } from './use-guided-profile.js';

export type GuidedMode = 'typeform' | 'review' | 'grid';
export type Direction = 'next' | 'prev';

/** Covers the window and asks the questions of the profile one by one, or shows all of them. */
export function GuidedProfileQuestionnaire({ onClose }: { onClose: () => void }) {
  const profile = useGuidedProfile();
  const [mode, setMode] = useState<GuidedMode>('typeform');
  const [place, setPlace] = useState<{ index: number; direction: Direction }>({
    index: 0,
    direction: 'next',
  });
  // The state initializer runs at the first render, before the dialog takes the focus, so this is
  // the element that had it until then.
  const [opener] = useState(() => document.activeElement);
  // Empty while loading, after a failure and when there are none; NoQuestions tells these cases
  // apart by the null in profile.questions.
  const questions = profile.questions ?? [];

  // Sets the mode as well, so it also leads out of the review: a click on the third answer there
  // gives index 2 and opens that question.
  const show = (index: number, direction: Direction) => {
    setPlace({ index, direction });
    setMode('typeform');
  };
  // After a failed save the dialog stays open with the answers still in it.
  const saveAndClose = async () => {
    if (await profile.save()) onClose();
  };
  const leave = () => profile.leave(onClose);

  // Functions and not elements, so that only the view in use is built.
  const modes: Record<GuidedMode, () => ReactNode> = {
    typeform: () => (
      <GuidedStep
        profile={profile}
        questions={questions}
        {...place}
        onMove={show}
        onReview={() => setMode('review')}
        onClose={leave}
      />
    ),
    review: () => (
      <GuidedReview
        profile={profile}
        questions={questions}
        onOpen={(index) => show(index, 'next')}
        onBack={() => show(questions.length - 1, 'prev')}
        onApply={saveAndClose}
      />
    ),
    grid: () => (
      <GuidedOverview profile={profile} questions={questions} onCancel={leave} onApply={saveAndClose} />
    ),
  };
  // The dialog counts as open for as long as it is rendered. A request to close it, such as
  // Escape, only calls leave, and it goes away when onClose makes the parent stop rendering it.
  return (
    <Dialog.Root open onOpenChange={(isOpen) => !isOpen && leave()}>
      <Dialog.Portal>
        <Dialog.Content
          aria-describedby={undefined}
          // The question's own field takes the keyboard.
          onOpenAutoFocus={(event) => event.preventDefault()}
          onPointerDownOutside={(event) => event.preventDefault()}
          onCloseAutoFocus={(event) => {
            event.preventDefault();
            // No Dialog.Trigger is used to which the focus could return. The opener may also be
            // null or an element that is not HTML, hence the test.
            if (opener instanceof HTMLElement) opener.focus();
          }}
          className="covers-window z-50 flex flex-col overflow-y-auto bg-ground outline-none"
        >
          <Dialog.Title className="sr-only">Guided Profile</Dialog.Title>
          {questions.length > 0 && (
            <GuidedHeader
              mode={mode}
              index={place.index}
              count={questions.length}
              isPrefilled={profile.isPrefilled}
              onToggle={() => setMode(mode === 'grid' ? 'typeform' : 'grid')}
            />
          )}
          {questions.map((question) => (
            <SuggestedAnswer key={question.id} question={question} profile={profile} />
          ))}
          <div className="mx-auto flex w-full max-w-3xl flex-1 flex-col px-8 pb-12">
            {questions.length > 0 ? modes[mode]() : <NoQuestions profile={profile} onClose={onClose} />}
          </div>
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/**
 * Stands in for the views when there is nothing to ask. An error comes first; without one, null
 * questions mean that they are still loading, and an empty list that there are none.
 */
function NoQuestions({
  profile: { questions, loadError, load },
  onClose,
}: {
  profile: ReturnType<typeof useGuidedProfile>;
  onClose: () => void;
}) {
  return (
    <div className="m-auto flex flex-col items-center">
      {loadError && (
        <ErrorState message={`The questions could not be loaded: ${loadError}`} onRetry={() => void load()} />
      )}
      {!loadError && (questions ? <EmptyState title="There are no questions" /> : <LoadingState />)}
      <Button onClick={onClose}>Close</Button>
    </div>
  );
}
