/*
 * Runs a three-step form and a few confirmation questions whose answers appear as a status line.
 * Questions go through one helper that waits for the answer and writes the outcome, whether a
 * button or the menu asked. The form keeps its fields in this component while the wizard tracks
 * the step, so the last step can read what the first two collected. Two small helpers fail on
 * purpose, one for a certain name and one on its first call, to bring out the error paths.
 */
import { Ellipsis } from 'lucide-react';
import { useState } from 'react';
import { confirm } from '../../window/confirm.js';
import { wait } from '../../work/wait.js';
import { Button, IconButton } from '../button.js';
import { ConfirmDialog } from '../confirm-dialog.js';
import { TextArea, TextField } from '../field.js';
import { Menu } from '../menu.js';
import { useWizard } from '../wizard/use-wizard.js';
import { WizardCard } from '../wizard/wizard-card.js';
import { WizardStep } from '../wizard/wizard-step.js';

/** Steps that follow each other, and questions before something is done. */
export function QuestionsPart() {
  // The count has to match the steps rendered below, which test for 1, 2 and 3; a fourth step
  // would need both a higher count and its own branch.
  const wizard = useWizard(3);
  // The fields live above the steps because each step unmounts when the next one shows. Going
  // back, or starting over from the last step, finds them still filled in.
  const [name, setName] = useState('');
  const [answer, setAnswer] = useState('');
  const [outcome, setOutcome] = useState('Nothing was asked yet');
  // Waits until the question is answered, so the former outcome stays visible meanwhile. The
  // parameter type is taken from confirm, so a change to its options reaches these callers as a
  // type error.
  const ask = async (question: Parameters<typeof confirm>[0]) => {
    setOutcome((await confirm(question)) ? 'Agreed' : 'Declined');
  };
  // Shared by two questions: the menu asks it as it stands, while "Delete slowly" adds work to it.
  const deletion = {
    title: 'Delete this page?',
    message: '"High water" and its three images are deleted for good.',
    confirmLabel: 'Delete',
    isDestructive: true,
  };

  // The slow deletion calls failOnce inside its click handler, so every click gets a new work
  // function that has not failed yet. Created once outside, it would fail for the first question
  // only.
  return (
    <div className="h-full overflow-y-auto p-6">
      <div className="mx-auto flex max-w-2xl flex-col gap-8">
        <div className="flex items-center gap-2">
          <Button
            onClick={() =>
              ask({
                title: 'Publish to the notebook?',
                message: 'You can edit the page after.',
                confirmLabel: 'Publish',
              })
            }
          >
            Publish
          </Button>
          <Button onClick={() => ask({ ...deletion, work: failOnce() })}>Delete slowly</Button>
          <Menu
            trigger={
              <IconButton label="More">
                <Ellipsis />
              </IconButton>
            }
            entries={[{ label: 'Delete…', isDanger: true, onSelect: () => void ask(deletion) }]}
          />
          <p role="status" className="text-ink-faint text-sm">
            {outcome}
          </p>
        </div>
        <WizardCard wizard={wizard}>
          {wizard.step === 1 && (
            <WizardStep
              wizard={wizard}
              title="Who is speaking?"
              description="The release quotes this person."
              canContinue={name.trim() !== ''}
              onContinue={() => wizard.saveAndGoOn(() => store(name))}
            >
              <TextField label="Name" value={name} onChange={(event) => setName(event.target.value)} />
            </WizardStep>
          )}
          {wizard.step === 2 && (
            <WizardStep wizard={wizard} title="What surprised you most?" skipLabel="Skip">
              <TextArea
                label="Your answer"
                rows={4}
                value={answer}
                onChange={(event) => setAnswer(event.target.value)}
              />
            </WizardStep>
          )}
          {wizard.step === 3 && (
            <WizardStep
              wizard={wizard}
              title="That is all"
              continueLabel="Create"
              onContinue={() => wizard.goTo(1)}
            >
              <p>
                {name}: {answer || 'no answer'}
              </p>
            </WizardStep>
          )}
        </WizardCard>
      </div>
      <ConfirmDialog />
    </div>
  );
}

/**
 * Stores nothing and settles at once. Only the exact name "Nobody" is refused, so "nobody" passes.
 * Being async, it turns the throw into a rejected promise, which is what the wizard's save
 * receives.
 */
async function store(name: string): Promise<void> {
  if (name === 'Nobody') throw new Error('Nobody cannot speak.');
}

/**
 * Returns work that remembers its own attempts. The first call rejects after 300 ms, and later
 * calls resolve after the same wait, so trying again within one question succeeds.
 */
function failOnce() {
  let hasFailed = false;
  return async () => {
    // Comes before both outcomes, so success and failure alike leave time to see the pending
    // state.
    await wait(300);
    if (hasFailed) return;
    // Has to be set before the throw, or each attempt would fail.
    hasFailed = true;
    throw new Error('The page is being saved. Try again in a moment.');
  };
}
