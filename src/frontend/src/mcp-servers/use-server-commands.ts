import { useState } from 'react';
import { errorMessage } from '../../../shared/records.js';
import { sendJson } from '../lib/api.js';
import { raise } from '../lib/window-events.js';
import type { UserServer } from './mcp-server-answers.js';
import type { Notify } from './notify.js';

export type CommandServices = { reload: () => Promise<void>; notify: Notify };

/** What the user decides about a server as a whole. */
export function useServerCommands(server: UserServer, { reload, notify }: CommandServices) {
  const [isBusy, setIsBusy] = useState(false);
  const { name } = server;
  const id = encodeURIComponent(server.id);
  const consentPath = `/api/mcp-server-consent/${id}`;
  const enableLabel = server.consent === 'stale' ? 'Re-enable' : 'Enable';

  async function run(failure: string, command: () => Promise<void>) {
    setIsBusy(true);
    try {
      await command();
      await reload();
    } catch (error) {
      notify('error', `${failure}: ${errorMessage(error)}`);
    }
    setIsBusy(false);
  }

  const grantConsent = () =>
    run('Failed to enable server', async () => {
      type Answer = { running: boolean; warning?: string };
      const { running, warning } = await sendJson<Answer>('POST', consentPath);
      if (warning) notify('error', warning);
      else notify('success', `${name} enabled${running ? ' and running' : ''}.`);
    });

  const enable = () =>
    raise('kestrelbay:confirm', {
      message: [
        `${enableLabel} "${name}"?`,
        `This will run on your computer with your user account's access:\n${describeRun(server)}`,
        'Only enable servers you trust.',
      ].join('\n\n'),
      confirmLabel: enableLabel,
      onConfirm: grantConsent,
    });

  const disable = () =>
    run('Failed to disable server', async () => {
      await sendJson('DELETE', consentPath);
      notify('success', `${name} disabled and stopped.`);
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
          notify('success', 'MCP server configuration deleted.');
        }),
    });

  return { isBusy, enableLabel, enable, disable, deleteConfiguration };
}

function describeRun({ transport, command, args, url, path }: UserServer): string {
  if (transport === 'command') return [command, ...args].join(' ').trim();
  return transport === 'sse' ? `connect to ${url}` : `run ${path}`;
}
