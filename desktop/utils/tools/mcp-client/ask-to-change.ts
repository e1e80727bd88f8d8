import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { tellFields } from '#shared/texts/tell-fields.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isAllowed } from '../consent/named-places.js';
import type { ServerTool } from './mcp-client.js';

/** The user has agreed to the server as a whole, but its author says of some tools that they destroy something. */
export function isDestructive({ annotations }: JsonRecord): boolean {
  const { destructiveHint, readOnlyHint } = recordOf(annotations);
  return destructiveHint === true && readOnlyHint !== true;
}

export function askToChange({ server, tool }: ServerTool, args: JsonRecord): ConsentQuestion | null {
  // Some servers say so of each click, and a page takes many.
  const subject = `what “${server}” changes`;
  if (!isDestructive(tool) || isAllowed(subject)) return null;
  const message = [
    'This tool of your MCP server may delete or overwrite something.',
    tellFields(args),
    'To allow it for good, open the server under MCP Servers.',
  ];
  return {
    title: `Let “${server}” carry out “${textOf(tool.name)}”?`,
    message: message.filter(Boolean).join('\n\n'),
    confirmLabel: 'Carry it out',
    isDestructive: true,
    lastingFor: [subject],
  };
}
