/*
 * Shows the options of an answer as buttons. A press turns the choice into a message, adds the
 * sandbox result as it is at that moment, and passes the text on; the draft in the text box is not
 * touched.
 */
import { NodeButton } from '../../kit/node-button.js';
import { addSandboxResult } from '../../preview/sandbox-result-prompt.js';
import { type Choice, toChoiceMessage } from './find-upstream-choices.js';

/**
 * `onChoose` gets the finished message and can send it as it is.
 */
type ChoiceListProps = { choices: Choice[]; onChoose: (message: string) => void };

/** Answers the options of the last answer with one press. */
export function ChoiceList({ choices, onChoose }: ChoiceListProps) {
  return (
    <section aria-label="Choices" className="flex flex-col gap-1">
      <h4 className="font-medium text-ink-faint text-xs uppercase tracking-wide">Choices</h4>
      {choices.map((choice, index) => (
        <NodeButton
          // biome-ignore lint/suspicious/noArrayIndexKey: letters and labels may repeat
          key={index}
          className="h-auto! w-full justify-start! whitespace-normal! py-1 text-left"
          onClick={() => onChoose(addSandboxResult(toChoiceMessage(choice)))}
        >
          <span className="grid size-5 shrink-0 place-items-center rounded-sm bg-(--node-hue)/25 font-semibold text-ink">
            {choice.letter}
          </span>
          {choice.label}
        </NodeButton>
      ))}
    </section>
  );
}
