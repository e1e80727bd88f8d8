/*
 * Tells whether the setup is complete and starts the generation of questions. `isReady` picks the
 * status text and unlocks the button alike; during generation, a stop button for that same errand
 * takes the place of Cancel.
 */
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import type { Interview } from './use-interview.js';

export function SetupFooter({ interview, onCancel }: { interview: Interview; onCancel: () => void }) {
  const { isReady, generation, isGenerating, generateQuestions } = interview;
  return (
    <>
      <p role="status" className="mr-auto self-center text-ink-faint text-sm">
        {isReady ? 'Ready to generate questions' : 'Pick a press profile + write a brief'}
      </p>
      {isGenerating ? (
        <StopButton errand={generation} size="normal" />
      ) : (
        <Button onClick={onCancel}>Cancel</Button>
      )}
      <Button
        look="primary"
        isBusy={isGenerating}
        disabled={!isReady}
        onClick={() => void generateQuestions()}
      >
        {isGenerating ? 'Generating questions…' : 'Generate Questions'}
      </Button>
    </>
  );
}
