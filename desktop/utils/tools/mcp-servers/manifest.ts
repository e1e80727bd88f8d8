import { createHash } from 'node:crypto';
import type { ServerTransport } from '#shared/agents/mcp-servers.js';
import { isRecord, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';

/** The file `mcp.json`, once `validateManifest` has accepted it. Unknown members are kept and ignored. */
export type McpServerManifest = JsonRecord & {
  name: string;
  version: string;
  description?: string;
  type?: string;
  /** How the server is reached; an empty text means `stdio`, too. */
  transport?: ServerTransport | '';
  /** For `stdio`: the script that is run, within the server's folder. */
  entry?: string;
  /** For `sse`: where the remote server answers. */
  url?: string;
  /** For `command`: the program, and what it is given. */
  command?: string;
  args?: string[];
  auth?: string;
  /** The user's notes on how models should use the tools. */
  llmInstructions?: string;
};

type FieldType = 'string' | 'boolean' | 'array';

const optional = (type: FieldType, byDefault?: unknown) => ({ type, required: false, default: byDefault });

export const MANIFEST_SCHEMA: Record<string, { type: FieldType; required: boolean; default?: unknown }> = {
  name: { type: 'string', required: true },
  version: { type: 'string', required: true },
  description: optional('string'),
  entry: optional('string'),
  type: optional('string', 'javascript'),
  apiCompatibility: optional('string', '>=1.0.0'),
  sandboxed: optional('boolean', true),
  llmInstructions: optional('string'),
  transport: optional('string', 'stdio'),
  url: optional('string'),
  command: optional('string'),
  args: optional('array', []),
  auth: optional('string', 'none'),
};

const TRANSPORTS = ['stdio', 'sse', 'command'];
/** Each transport asks for its own, and nobody reads those of the others. */
const TRANSPORT_FIELDS = new Set(['entry', 'url', 'command', 'args']);

export function validateManifest(manifest: unknown): { valid: true } | { valid: false; error: string } {
  const error = findFault(manifest);
  return error === undefined ? { valid: true } : { valid: false, error };
}

/**
 * Covers exactly what decides which program runs, so that a change of it voids the user's consent and a new description
 * does not.
 */
export function computeManifestSignature(manifest: unknown): string {
  const { transport, entry, command, args, url } = recordOf(manifest);
  const signed = {
    transport: transport || 'stdio',
    entry: entry || null,
    command: command || null,
    args: listOf(args),
    url: url || null,
  };
  return createHash('sha256').update(JSON.stringify(signed)).digest('hex');
}

function findFault(manifest: unknown): string | undefined {
  if (!isRecord(manifest)) return 'Manifest must be an object';
  const transport = manifest.transport || 'stdio';
  if (!TRANSPORTS.includes(String(transport))) {
    return `Invalid transport "${transport}". Must be one of: ${TRANSPORTS.join(', ')}`;
  }
  return findTransportFault(String(transport), manifest) ?? findFieldFault(manifest);
}

function findTransportFault(
  transport: string,
  { url, command, args, entry }: JsonRecord,
): string | undefined {
  const isGiven = (value: unknown) => typeof value === 'string' && value !== '';
  if (transport === 'sse') {
    return isGiven(url) ? undefined : 'Remote servers (transport: "sse") require a "url" field';
  }
  if (transport === 'stdio') {
    return isGiven(entry) ? undefined : 'Local servers (transport: "stdio") require an "entry" field';
  }
  if (!isGiven(command)) {
    return 'Command servers (transport: "command") require a "command" field (e.g. "npx", "uvx")';
  }
  if (args === undefined) return undefined;
  if (!Array.isArray(args)) return 'Field "args" must be an array of strings';
  const isText = args.every((argument) => typeof argument === 'string');
  return isText ? undefined : 'All entries in "args" must be strings';
}

function findFieldFault(manifest: JsonRecord): string | undefined {
  for (const [name, { type, required }] of Object.entries(MANIFEST_SCHEMA)) {
    if (TRANSPORT_FIELDS.has(name)) continue;
    if (!Object.hasOwn(manifest, name)) {
      if (required) return `Missing required field: ${name}`;
      continue;
    }
    if (typeof manifest[name] !== type) return `Field ${name} must be a ${type}`;
  }
  return undefined;
}
