/*
 * Offers the commands that change a user's server: enable, start again, disable and delete its
 * configuration. Enabling reads the manifest afresh, asks the user, and only then posts the
 * consent; the lists are reloaded after each command that succeeds. Starting again skips the
 * question as long as the consent still stands.
 */
import { sendJson } from '#lib/server/api.js';
import { toastFailure, useAttempts } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import type { ConsentGrantedAnswer, ListedServer } from '#shared/agents/mcp-servers.js';
import { readServer, reloadServers, type UserServer } from './use-mcp-servers.js';

/** What the user decides about a server as a whole. */
export function useServerCommands(server: UserServer) {
  const { attempt, isRunning } = useAttempts();
  const { name } = server;
  const id = encodeURIComponent(server.id);
  const consentPath = `/api/mcp-server-consent/${id}`;
  // Taken from the server as last listed, for the button. The dialog of `enable` works out its own
  // label from a fresh reading.
  const enableLabel = labelOf(server);

  // The reload hangs on the command's success: if it rejects, `reloadServers` is not called and
  // the error goes on to `attempt`.
  const run = (failure: string, command: () => Promise<void>) =>
    attempt(failure, () => command().then(reloadServers));

  const grantConsent = () =>
    run('Failed to enable server', async () => {
      const { running, warning } = await sendJson<ConsentGrantedAnswer>('POST', consentPath);
      // Read after the consent was posted, because `server` still describes the state before it.
      // The toast can then tell a server that is starting or waits for a sign-in from one that is
      // ready. A warning goes before both.
      const { isStarting, signInAddress } = await readServer(server);
      if (warning) showToast(warning, 3500, 'error');
      else if (isStarting || signInAddress) showToast(`${name} enabled. It is starting…`, 3500);
      else showToast(`${name} enabled${running ? ' and running' : ''}.`, 3500, 'success');
    });

  /** Starts a server that ought to run. What it runs may have changed since, and the user is then asked again. */
  const startAgain = async () => {
    // A manifest that cannot be read counts as no consent. `enable` then reads it once more, and
    // shows the failure if that fails too.
    const current = await readServer(server).catch(() => null);
    await (current?.consent === 'granted' ? grantConsent() : enable());
  };

  // Does not grant anything itself: it ends when the question is raised, and `grantConsent` runs
  // only on confirmation. Reading the manifest happens outside `run`, hence the catch of its own.
  const enable = async () => {
    try {
      // The server consents to what the manifest says now, so the user must, too.
      const current = await readServer(server);
      const label = labelOf(current);
      raise('kestrelbay:confirm', {
        message: [
          `${label} "${current.name}"?`,
          `This will run on your computer with your user account's access:\n${describeRun(current)}`,
          'Kestrelbay limits what it inherits from the app, but it is not a sandbox. Only enable servers you trust.',
        ].join('\n\n'),
        confirmLabel: label,
        onConfirm: grantConsent,
      });
    } catch (error) {
      toastFailure(error, 'Failed to enable server');
    }
  };

  const disable = () =>
    run('Failed to disable server', async () => {
      await sendJson('DELETE', consentPath);
      showToast(`${name} disabled and stopped.`, 3500, 'success');
    });

  const deleteConfiguration = () =>
    raise('kestrelbay:confirm', {
      message:
        `Delete the stored configuration for "${name}"?\n\n` +
        'This removes its manifest and saved environment variables. The server files on disk are not touched.',
      confirmLabel: 'Delete',
      onConfirm: () =>
        run('Failed to delete server configuration', async () => {
          await sendJson('DELETE', `/api/mcp-server-user/${id}`);
          showToast('MCP server configuration deleted.', 3500, 'success');
        }),
    });

  return { isBusy: isRunning(), enableLabel, grantConsent, startAgain, enable, disable, deleteConfiguration };
}

/**
 * A stale consent is one given before the server changed what it runs.
 */
function labelOf({ consent }: ListedServer): string {
  return consent === 'stale' ? 'Re-enable' : 'Enable';
}

/**
 * For the consent question. Command "npx" with the arguments "-y" and "pkg" gives "npx -y pkg"; a
 * transport that is neither 'command' nor 'sse' is described by its path alone.
 */
function describeRun({ transport, command, args, url, path }: ListedServer): string {
  if (transport === 'command') return [command, ...args].join(' ').trim();
  if (transport !== 'sse') return `run ${path}`;
  return `connect to ${url}\n\nThe server itself runs elsewhere. A small program here passes on to it what your models ask.`;
}
