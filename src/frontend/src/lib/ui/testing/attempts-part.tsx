import { useState } from 'react';
import { useAttempts } from '../../server/use-attempts.js';
import { wait } from '../../work/wait.js';
import { Button } from '../button.js';
import { Dialog } from '../dialog.js';
import { TextField } from '../field.js';
import { Row } from '../list/row.js';
import { RowList } from '../list/row-list.js';
import { Screen } from '../screen.js';
import { ToastList } from '../toast-list.js';

const PORTS = ['Alba', 'Nowhere', 'Corran'];

/** What the user starts and waits for. Each row knows whether it is busy; a failure shows where one looks. */
export function AttemptsPart() {
  const [log, setLog] = useState<readonly string[]>([]);
  const [isWriting, setIsWriting] = useState(false);
  const { attempt, isRunning } = useAttempts();
  const send = async (port: string) => {
    await sail(port);
    setLog((log) => [...log, port]);
  };

  return (
    <Screen
      title="Letters"
      description={`Arrived: ${log.join(', ') || 'none'}`}
      actions={<Button onClick={() => setIsWriting(true)}>Write a letter</Button>}
    >
      <RowList label="Ports">
        {PORTS.map((port) => (
          <Row
            key={port}
            title={port}
            lead={
              <Button
                size="small"
                aria-label={`Send to ${port}`}
                isBusy={isRunning(port)}
                onClick={() => attempt(`The letter to ${port} was not sent`, () => send(port), port)}
              >
                Send
              </Button>
            }
          />
        ))}
      </RowList>
      {isWriting && <LetterDialog onSend={send} onClose={() => setIsWriting(false)} />}
      <ToastList />
    </Screen>
  );
}

type LetterDialogProps = { onSend: (port: string) => Promise<void>; onClose: () => void };

function LetterDialog({ onSend, onClose }: LetterDialogProps) {
  const [port, setPort] = useState('');
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const send = async () => {
    if (await attempt({ otherwise: 'The letter was not sent' }, () => onSend(port))) onClose();
  };
  return (
    <Dialog
      isOpen
      width="small"
      title="Write a letter"
      onClose={onClose}
      failure={error}
      footer={
        <Button look="primary" isBusy={isRunning()} onClick={send}>
          Send
        </Button>
      }
    >
      <TextField label="Port" value={port} onChange={({ target }) => setPort(target.value)} />
    </Dialog>
  );
}

async function sail(port: string): Promise<void> {
  await wait(1500);
  if (!PORTS.includes(port) || port === 'Nowhere') throw new Error('No ferry goes there.');
}
