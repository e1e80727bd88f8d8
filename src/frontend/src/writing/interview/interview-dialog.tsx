/*
 * Shows the interview as one dialog with two stages, setup and answers, or the profile editor in
 * its place. All of it works on the one object from `useInterview`, which is called here, above
 * the switch between them, so brief, sources and answers outlast each change of view.
 */
import { useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Dialog } from '#lib/ui/dialog.js';
import { PressProfileEditor } from '../press/press-profile-editor.js';
import { AnswersStep } from './answers-step.js';
import { InterviewFooter } from './interview-footer.js';
import { SetupFooter } from './setup-footer.js';
import { SetupStep } from './setup-step.js';
import { useInterview } from './use-interview.js';

/** Starts a press release with an interview. */
export function InterviewDialog({ onClose }: { onClose: () => void }) {
  const interview = useInterview(onClose);
  const { questions, isCreating, error } = interview;
  const [isMakingProfile, setIsMakingProfile] = useState(false);
  // The stage is derived, not stored: as soon as there are questions, body, footer and description
  // all turn to the answers.
  const isSettingUp = questions.length === 0;
  // Cancel in either footer and the dialog's own closing take this same way through `leave`.
  const close = () => interview.leave(onClose);

  // The interview waits for its profile as it is.
  if (isMakingProfile) {
    // This return stands below the hooks, so React meets the same ones in the same order whichever
    // view is shown.
    return <PressProfileEditor onSaved={interview.chooseProfile} onClose={() => setIsMakingProfile(false)} />;
  }
  return (
    <Dialog
      isOpen
      title="Compose from Q&A"
      badge={<Badge tone="sun">Press Release</Badge>}
      description={
        isSettingUp
          ? 'Set up the interview. The LLM will generate 4 questions for the spokesperson.'
          : 'Answer in your own voice — these will be used VERBATIM as direct quotes in the release.'
      }
      closesOnPressOutside={false}
      mustAnswer={isCreating}
      onClose={close}
      failure={error}
      footer={
        isSettingUp ? (
          <SetupFooter interview={interview} onCancel={close} />
        ) : (
          <InterviewFooter interview={interview} onCancel={close} />
        )
      }
    >
      <div className="flex flex-col gap-5">
        {isSettingUp ? (
          <SetupStep interview={interview} onCreateProfile={() => setIsMakingProfile(true)} />
        ) : (
          <AnswersStep interview={interview} />
        )}
      </div>
    </Dialog>
  );
}
