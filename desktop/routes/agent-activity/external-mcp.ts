/*
 * Answers a GET request with the settings an outside AI client needs: an entry that starts the
 * bridge is built from the query and the host, then put into the form of the client asked for.
 */
import { Router } from 'express';
import { textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { createBridgeEntry } from '../../utils/agents/assistant-configs/bridge-entry.js';
import { describeClientConfig } from '../../utils/agents/assistant-configs/client-config.js';

/** Writes the configuration by which an outside AI client starts the bridge to this application. */
export function createExternalMcpRoute({
  desktopApp,
  KESTRELBAY_ROOT,
  resolvedPaths,
}: Pick<RouteContext, 'desktopApp' | 'KESTRELBAY_ROOT' | 'resolvedPaths'>) {
  return Router().get('/external-mcp/config', ({ query }, res) => {
    // The name is lower-cased before the fallback, so Cursor and cursor mean the same client.
    const client = textOf(query.client).toLowerCase() || 'claude-desktop';
    const entry = createBridgeEntry({
      clientId: textOf(query.name).trim() || 'my-client',
      isPackaged: desktopApp.isPackaged,
      dataRoot: KESTRELBAY_ROOT,
    });
    res.json(describeClientConfig(client, entry, resolvedPaths.memoryPath));
  });
}
