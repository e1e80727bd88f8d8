import { useEffect } from 'react';
import { useController } from '../../controller/canvas-context.js';
import { subscribeAgentCommands } from './command-subscription.js';
import { createCommandRunner } from './run-command.js';

/** Lets outside agents work on the canvas for as long as it is open. */
export function useMcpCommandBridge(): void {
  const { canvas, actions } = useController();
  useEffect(() => {
    const runCommand = createCommandRunner(canvas, actions);
    return subscribeAgentCommands((command) => void runCommand(command));
  }, [canvas, actions]);
}
