import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';

const PATH = '/api/setup/detect-claude-code';

/** Writes the entry into the files of Claude Code, where that is installed. */
export function RegisterButton() {
  const { data: found } = useAnswer<{ detected: boolean; hasKestrelbayConfig: boolean }>(PATH);
  const { attempt, isRunning } = useAttempts();
  if (!found?.detected) return null;

  const register = () =>
    attempt('Claude Code was not connected', async () => {
      const { error } = await sendJson<{ error?: string }>('POST', '/api/setup/configure-mcp-bridge');
      if (error) throw new Error(error);
      await reloadAnswers(PATH);
    });
  return (
    <p className="mb-2 flex items-center gap-3 text-ink-soft text-sm">
      <Button size="small" isBusy={isRunning()} onClick={register}>
        {found.hasKestrelbayConfig ? 'Connect again' : 'Connect now'}
      </Button>
      {found.hasKestrelbayConfig
        ? 'Claude Code has this entry, and uses it from its next start on.'
        : 'Kestrelbay writes it into the configuration of Claude Code for you.'}
    </p>
  );
}
