/*
 * Shows a switch for one tool of one server and saves each change of it. `saveShown` gets the path
 * of the server's tools, a function that puts the new choice into that answer, and the request
 * that stores it.
 */
import { sendJson } from '#lib/server/api.js';
import { saveShown } from '#lib/server/save-shown.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Switch } from '#lib/ui/switch.js';
import type { AllowedToolRequest, ServerToolsAnswer } from '#shared/agents/mcp-servers.js';
import { toolsPath } from './read-tools.js';

type AsksFirstProps = { serverId: string; tool: string; asksFirst: boolean };

/** For a tool that may destroy something: here the user allows it for good, and takes that back. */
export function AsksFirst({ serverId, tool, asksFirst }: AsksFirstProps) {
  // The parameter hides the prop of the same name: it is the new position of the switch. The
  // request carries the opposite, so switching to `true` sends `isAllowed: false`.
  const change = (asksFirst: boolean) =>
    attempt('Your choice was not saved', () =>
      saveShown<ServerToolsAnswer>(
        toolsPath(serverId),
        (answer) => {
          // An answer without `success` has no offers to rewrite, so `offers` stays undefined.
          const offers = 'success' in answer ? answer.offers : undefined;
          return { offers: offers?.map((offer) => (offer.name === tool ? { ...offer, asksFirst } : offer)) };
        },
        () =>
          sendJson('POST', `/api/mcp-server-allowed-tool/${encodeURIComponent(serverId)}`, {
            tool,
            isAllowed: !asksFirst,
          } satisfies AllowedToolRequest),
      ),
    );
  return (
    <Switch
      label="Ask me before it runs"
      hint="It may delete or overwrite something."
      isOn={asksFirst}
      onChange={change}
    />
  );
}
