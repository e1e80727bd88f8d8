/*
 * Shows a question with a button for each option and, while it is open, a way to give another
 * answer. Either kind of answer goes up through onSettle and is not stored here; it comes back in
 * data, where the status 'resolved' disables the buttons and brings out what was chosen.
 */
import { Check } from 'lucide-react';
import { classNames } from '#lib/ui/class-names.js';
import { NodeButton } from '../../kit/node-button.js';
import { CustomResponse } from './custom-response.js';
import { type DecisionPointData, readOptions } from './decision-data.js';

/**
 * Carries an option or a custom response, together with the status. DecisionPointNode clears
 * whichever of the two is left out.
 */
export type DecisionAnswer = Pick<DecisionPointData, 'selectedOption' | 'customResponse' | 'status'>;

type DecisionChoicesProps = {
  nodeId: string;
  data: DecisionPointData;
  onSettle: (answer: DecisionAnswer) => void;
};

/** The question with all answers that it can have, or that it got. */
export function DecisionChoices({ nodeId, data, onSettle }: DecisionChoicesProps) {
  // A missing or unknown status leaves the question open.
  const isResolved = data.status === 'resolved';
  return (
    <>
      <p className="mb-2 whitespace-pre-wrap break-words font-medium">{data.question || 'No question set'}</p>
      <div className="flex flex-col gap-1.5">
        {readOptions(data).map(({ id, label, description }) => {
          // An option that came without an id has its text as id, so here the text is compared.
          // The status is checked too, so that a selection stored with an open decision is not
          // marked.
          const isChosen = isResolved && id === data.selectedOption;
          return (
            <NodeButton
              key={id}
              aria-pressed={isChosen}
              disabled={isResolved}
              className={classNames(
                'h-auto! w-full justify-start! whitespace-normal! py-1.5 text-left',
                isChosen && 'border-(--node-hue)! opacity-100!',
              )}
              onClick={() => onSettle({ selectedOption: id, status: 'resolved' })}
            >
              <span className="min-w-0 flex-1 break-words">
                {label}
                {description && <span className="block text-ink-faint">{description}</span>}
              </span>
              {isChosen && <Check role="img" aria-label="Chosen" className="text-(--node-hue)" />}
            </NodeButton>
          );
        })}
        {!isResolved && (
          <CustomResponse
            nodeId={nodeId}
            onSubmit={(customResponse) => onSettle({ customResponse, status: 'resolved' })}
          />
        )}
        {isResolved && data.customResponse && (
          <section className="rounded-md border border-(--node-hue) px-2.5 py-1.5">
            <h4 className="text-ink-faint text-xs">Custom response</h4>
            <p className="whitespace-pre-wrap break-words">{data.customResponse}</p>
          </section>
        )}
      </div>
    </>
  );
}
