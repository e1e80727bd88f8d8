/*
 * Tells the user that no servers were found, how to add one, and in which two folders servers can
 * be placed.
 */
import { Code } from '#lib/ui/code.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';

export function NoServers() {
  // Without a desktop bridge the optional chain gives undefined, so the paths with ~ and forward
  // slashes are shown, even on Windows.
  const isWindows = getDesktopBridge()?.platform === 'win32';
  const [shared, own] = isWindows
    ? ['C:\\Kestrelbay\\mcp-servers\\', 'C:\\Kestrelbay\\users\\<profile>\\mcp-servers\\']
    : ['~/Kestrelbay/mcp-servers/', '~/Kestrelbay/users/<profile>/mcp-servers/'];
  return (
    <div className="rounded-lg border border-line border-dashed px-6 py-8 text-center">
      <p className="font-medium">No user-installed MCP servers found.</p>
      <p className="mt-1 text-ink-soft text-sm">
        Many services offer one. Their pages name a command or an address for it, which you enter with Add
        Server.
      </p>
      <p className="mt-1 text-ink-faint text-sm">
        Place servers in: <Code>{shared}</Code> or <Code>{own}</Code>
      </p>
    </div>
  );
}
