/*
 * Shows how a server is reached, with the rows chosen by its transport: address and authentication
 * for a remote one, command and arguments for one that is started. Both cases hand a record of
 * labels and values to Facts.
 */
import { ServerSection } from './server-section.js';
import type { UserServer } from './use-mcp-servers.js';

/** Where the server is, or what starts it, word by word. */
export function ServerFacts({ server }: { server: UserServer }) {
  const { transport, url, auth, command, args } = server;
  if (transport === 'sse') {
    return (
      <ServerSection title="Remote Server Information">
        <Facts
          facts={{
            'URL:': url,
            'Authentication:': auth === 'oauth' ? 'OAuth preference (stored only)' : auth || 'None',
          }}
        />
      </ServerSection>
    );
  }
  if (transport === 'command') {
    return (
      <ServerSection title="Command Server Information">
        <Facts facts={{ 'Command:': command || '(not set)', 'Arguments:': args.join(' ') }} />
      </ServerSection>
    );
  }
  // For other transports the section is left out altogether.
  return null;
}

/**
 * Rows follow the order of the record's keys. Null or empty values give no row: an empty args list
 * joins to an empty text and vanishes, while a missing command still shows its "(not set)".
 */
function Facts({ facts }: { facts: Record<string, string | null> }) {
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1 text-sm">
      {Object.entries(facts).map(
        ([label, value]) =>
          value && (
            <div key={label} className="contents">
              <dt className="text-ink-faint">{label}</dt>
              <dd className="break-words font-mono text-ink-soft text-xs leading-5 [font-variant-ligatures:none]">
                {value}
              </dd>
            </div>
          ),
      )}
    </dl>
  );
}
