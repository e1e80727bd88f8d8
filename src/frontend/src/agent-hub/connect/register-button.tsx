/*
 * Asks the server whether Claude Code is installed and already has the entry, and offers a button
 * that has the server write it. After a successful write the detection is asked for again, which
 * turns "Connect now" into "Connect again".
 */
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';

/**
 * Both the key of the shared answer and what `register` reloads, so that every user of
 * `useClaudeCode` sees the new state.
 */
const PATH = '/api/setup/detect-claude-code';

/** Whether Claude Code is installed here, and knows this application. */
export function useClaudeCode() {
  // Without data both flags are false, so no button is offered before detection has answered.
  const { data } = useAnswer<{ detected: boolean; hasKestrelbayConfig: boolean }>(PATH);
  return { isInstalled: data?.detected === true, isConnected: data?.hasKestrelbayConfig === true };
}

/** Writes the entry into the files of Claude Code. */
export function RegisterButton() {
  const { isConnected } = useClaudeCode();
  const { attempt, isRunning } = useAttempts();

  const register = () =>
    attempt('Claude Code was not connected', async () => {
      // The request can succeed and still carry an `error` in its body. Throwing it hands the
      // failure to `attempt` and skips the reload.
      const { error } = await sendJson<{ error?: string }>('POST', '/api/setup/configure-mcp-bridge');
      if (error) throw new Error(error);
      await reloadAnswers(PATH);
    });
  return (
    <div className="flex items-center gap-3 text-ink-soft text-sm">
      <Button
        look={isConnected ? 'secondary' : 'primary'}
        className="shrink-0"
        isBusy={isRunning()}
        onClick={register}
      >
        {isConnected ? 'Connect again' : 'Connect now'}
      </Button>
      {isConnected
        ? 'Claude Code is connected, and uses it from its next start on. It needs nothing of what follows.'
        : 'Kestrelbay writes it into the configuration of Claude Code for you: there it can read, log decisions and work on the canvas.'}
    </div>
  );
}
