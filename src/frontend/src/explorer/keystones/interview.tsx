import { Button } from '../../lib/ui/button.js';
import { Card } from '../../lib/ui/card.js';
import { TextArea } from '../../lib/ui/field.js';
import { StopButton } from '../../lib/ui/stop-button.js';
import { useInterview } from './use-interview.js';

export function Interview() {
  const { question, answer, proposal, asking, proposing, status, setAnswer, ask, submit } = useInterview();
  const isBusy = asking.isRunning || proposing.isRunning;
  return (
    <Card
      title="Interview"
      description="A model asks about what it does not know of you yet, and proposes a keystone from your answer."
      actions={
        <>
          <StopButton errand={asking} size="normal" />
          <StopButton errand={proposing} size="normal" />
          <Button disabled={isBusy} onClick={ask}>
            {question ? 'Next question' : 'Ask me a question'}
          </Button>
        </>
      }
    >
      {question && (
        <form
          className="flex flex-col items-start gap-3"
          onSubmit={(event) => {
            event.preventDefault();
            submit();
          }}
        >
          <TextArea
            label={question}
            autoFocus
            rows={3}
            value={answer}
            onChange={(event) => setAnswer(event.target.value)}
            className="w-full"
          />
          <Button type="submit" disabled={isBusy || !answer.trim()}>
            Propose a keystone
          </Button>
        </form>
      )}
      {proposal && <p className="mt-3 break-words border-sun border-l-2 pl-3">{proposal.content}</p>}
      <p role="status" className="mt-3 text-ink-soft text-sm empty:hidden">
        {status}
      </p>
    </Card>
  );
}
