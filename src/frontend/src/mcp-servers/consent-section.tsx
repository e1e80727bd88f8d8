/*
 * Tells whether the user has agreed to a server, and offers the buttons that fit. The text and its
 * colour follow from `server.consent`; the commands and the shared busy flag come from
 * `useServerCommands`. While one command is busy all buttons shown are disabled, so a second
 * cannot start from here.
 */
import { Button } from '#lib/ui/button.js';
import { Code } from '#lib/ui/code.js';
import type { UserServer } from './use-mcp-servers.js';
import { useServerCommands } from './use-server-commands.js';

/**
 * Needs an entry for each value that `consent` can have: the component takes `text` and `hue`
 * straight out of the entry, which throws if there is none.
 */
const CONSENT = {
  granted: {
    text: "Enabled: this server may run on your computer with your account's access.",
    hue: 'text-good',
  },
  stale: {
    text: 'Previously enabled, but its manifest changed. Review what it runs, then enable it again.',
    hue: 'text-bad',
  },
  none: {
    text: 'Not enabled. Kestrelbay will not start this server or advertise its tools.',
    hue: 'text-sun',
  },
};

export function ConsentSection({ server }: { server: UserServer }) {
  const { isBusy, enableLabel, enable, disable, deleteConfiguration } = useServerCommands(server);
  const { text, hue } = CONSENT[server.consent];
  // `stale` counts as not enabled, just as `none` does. A stale server that still runs therefore
  // shows both Enable and Disable.
  const isEnabled = server.consent === 'granted';
  return (
    <section aria-label="Consent" className="flex items-start justify-between gap-6 text-sm">
      <div className="min-w-0">
        <p className="text-ink-faint">
          Path: <Code>{server.path}</Code>
        </p>
        <p className={`mt-1.5 ${hue}`}>{text}</p>
      </div>
      <div className="flex shrink-0 gap-2">
        {!isEnabled && (
          <Button
            // Without its packages it would end at once.
            look={server.packages === 'missing' ? 'secondary' : 'primary'}
            disabled={isBusy}
            onClick={enable}
          >
            {isBusy ? 'Working…' : enableLabel}
          </Button>
        )}
        {/* A server that has changed runs on as it was started, and can still be stopped. */}
        {(isEnabled || server.running) && (
          <Button disabled={isBusy} onClick={disable}>
            {isBusy ? 'Working…' : 'Disable'}
          </Button>
        )}
        <Button look="danger" disabled={isBusy} onClick={deleteConfiguration}>
          Delete Configuration
        </Button>
      </div>
    </section>
  );
}
