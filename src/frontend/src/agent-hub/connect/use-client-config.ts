import { useEffect, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import type { McpClientConfig } from '#shared/agents/mcp-client-config.js';
import type { AiClient } from './ai-clients.js';

const PAUSE_MS = 300;

/** How to connect the client, asked for once the user has stopped choosing and typing. */
export function useClientConfig({
  isOpen,
  client,
  name,
}: {
  isOpen: boolean;
  client: AiClient;
  name: string;
}) {
  const query = new URLSearchParams({ client, name: name.trim() || 'my-client' });
  const wanted = isOpen ? `/api/external-mcp/config?${query}` : null;
  const [path, setPath] = useState<string | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setPath(wanted), wanted ? PAUSE_MS : 0);
    return () => clearTimeout(timer);
  }, [wanted]);

  const { data, error, reload } = useAnswer<McpClientConfig>(path, {
    failure: 'Config fetch failed ({status})',
  });
  // A snippet under the old name must not be copied while the new one is on its way.
  const isCurrent = path === wanted;
  return { config: isCurrent && !error ? data : null, error: isCurrent ? error : null, reload };
}
