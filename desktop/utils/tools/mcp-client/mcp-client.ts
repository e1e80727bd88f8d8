import type { ChildProcess } from 'node:child_process';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { tellFields } from '#shared/texts/tell-fields.js';
import { errorMessage, isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isV1CapabilityEnabled } from '../../../config/v1-execution-policy.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import type { FindRefusal } from '../consent/ask-first.js';
import type { UserMcpServerHandle } from '../mcp-servers/run-server.js';
import { connectTo } from './connect-to.js';
import { fitArguments } from './fit-arguments.js';
import { toOfferedName } from './offered-name.js';
import { shortenDescriptions } from './shorten-descriptions.js';
import { readToolResult, type ToolResult } from './tool-result.js';

type ServerHandle = { process: ChildProcess };

/** Without tools when it has not answered. */
type AskedServer = ServerHandle & { id: string; tools?: JsonRecord[] };

type ServerTable = ReadonlyMap<string, Pick<UserMcpServerHandle, 'process'>>;

type ClientOptions = {
  userMcpServers: ServerTable;
  clock?: Clock;
};

type OfferedTool = ServerHandle & { id: string; tool: JsonRecord };

/** A question to the user before this server gets these arguments. */
export type AskAboutCall = (
  called: { server: string; tool: JsonRecord },
  args: JsonRecord,
) => Promise<ConsentQuestion | null>;

const LISTING = { timeoutMs: 5000, timeoutMessage: 'Timeout waiting for tools list' };
const RETURN_MS = 250;
const MAX_SCHEMA_DEPTH = 64;
const CALL = { timeoutMs: 30_000, timeoutMessage: 'Timeout waiting for tool execution' };

/**
 * Whose tool each name means, for each table of servers. It stays so for as long as that server runs, since a model that has
 * written to one must not reach another.
 */
const offers = new WeakMap<ServerTable, Map<string, OfferedTool>>();

/** These did not answer when they were last asked for their tools. */
const silentServers = new WeakSet<ChildProcess>();

/** Lists and calls the tools of the user's MCP servers. Every server in the table runs with the user's consent. */
export function createMcpClient({ userMcpServers, clock = systemClock }: ClientOptions) {
  /** The tools as the server describes them; rejects when it does not answer in time. */
  async function queryMcpServerTools({ process }: ServerHandle): Promise<JsonRecord[]> {
    if (!isRunning(process)) throw new Error('Server process is not running');
    const connection = await connectTo(process, clock);
    return connection.talk(LISTING, async (ask) => {
      const tools: JsonRecord[] = [];
      let cursor: unknown;
      do {
        const page = await ask('tools/list', cursor ? { cursor } : {});
        if (Array.isArray(page.tools)) tools.push(...page.tools.filter(isRecord));
        cursor = page.nextCursor;
      } while (cursor);
      return tools;
    });
  }

  /** The tools of each running server, in the order of the table. */
  function listServers(debugLog: DebugLog): Promise<AskedServer[]> {
    const running = isV1CapabilityEnabled('thirdPartyMcp')
      ? [...userMcpServers].filter(([, { process }]) => isRunning(process))
      : [];
    return Promise.all(
      running.map(async ([id, { process }]) => ({
        id,
        process,
        tools: await listToolsPatiently(process, debugLog),
      })),
    );
  }

  /** A server that hangs is waited for once. After that it only gets the moment that one takes that is back. */
  async function listToolsPatiently(
    process: ChildProcess,
    debugLog: DebugLog,
  ): Promise<JsonRecord[] | undefined> {
    const wasSilent = silentServers.has(process);
    const listing = queryMcpServerTools({ process }).then(
      (tools) => {
        silentServers.delete(process);
        return tools;
      },
      (error) => {
        silentServers.add(process);
        debugLog('[mcp] a server did not list its tools');
        // One that is gone, or has none, keeps no name from the others.
        return errorMessage(error) === LISTING.timeoutMessage ? undefined : [];
      },
    );
    if (!wasSilent) return listing;
    const moment = new Promise<undefined>((resolve) => clock.after(RETURN_MS, () => resolve(undefined)));
    return Promise.race([listing, moment]);
  }

  async function listMcpTools(debugLog: DebugLog): Promise<ToolDefinition[]> {
    const servers = await listServers(debugLog);
    const offered = nameTools(servers);
    offers.set(userMcpServers, offered);
    return servers.flatMap(({ id, process, tools = [] }) =>
      tools
        .filter(({ name }) => offered.get(textOf(name))?.process === process)
        .flatMap((tool) => toDefinition(tool, id)),
    );
  }

  /** Each name belongs to the first server that has such a tool. One that is silent keeps those it had. */
  function nameTools(servers: AskedServer[]): Map<string, OfferedTool> {
    const before = offers.get(userMcpServers) ?? new Map<string, OfferedTool>();
    const silent = servers.filter(({ tools }) => !tools);
    const offered = new Map(
      [...before].filter(([, offer]) => silent.some(({ process }) => process === offer.process)),
    );
    for (const { id, process, tools = [] } of servers) {
      for (const tool of tools) {
        const name = textOf(tool.name);
        for (const each of [name, toOfferedName(name)]) {
          if (!offered.has(each)) offered.set(each, { id, process, tool });
        }
      }
    }
    return offered;
  }

  /** Rejects when the server is gone that the model means: another's tool of the same name would do something else. */
  async function findTool(name: string, debugLog: DebugLog): Promise<OfferedTool | undefined> {
    const offer = offers.get(userMcpServers)?.get(name);
    if (offer && isRunning(offer.process)) return offer;
    const offered = nameTools(await listServers(debugLog));
    const found = offered.get(name);
    if (offer && found && found.id !== offer.id) throw new Error(`the server ${offer.id} has ended`);
    offers.set(userMcpServers, offered);
    return found;
  }

  /** Runs a tool by its own name or the one that models know; undefined when no server has it. */
  async function executeMcpTool(
    name: string,
    args: JsonRecord,
    debugLog: DebugLog,
    findRefusal: FindRefusal,
    askAboutCall?: AskAboutCall,
  ): Promise<ToolResult | undefined> {
    try {
      const offer = await findTool(name, debugLog);
      if (!offer) return undefined;
      const { id, process, tool } = offer;
      const needsYes = async (args: JsonRecord) =>
        askAboutTool(id, tool, args) ?? (await askAboutCall?.({ server: id, tool }, args)) ?? null;
      const refusal = await findRefusal({ needsYes }, args, undefined);
      if (refusal) return { error: refusal };
      const params = { name: tool.name, arguments: fitArguments(args, tool.inputSchema) };
      const connection = await connectTo(process, clock);
      return readToolResult(await connection.talk(CALL, (ask) => ask('tools/call', params)));
    } catch (error) {
      return { error: `MCP tool execution failed: ${errorMessage(error)}` };
    }
  }

  return { queryMcpServerTools, listMcpTools, executeMcpTool };
}

export function isRunning({ exitCode, signalCode, killed }: ChildProcess): boolean {
  return exitCode === null && signalCode === null && !killed;
}

/** The user has agreed to the server as a whole, but its author says of some tools that they destroy something. */
function askAboutTool(server: string, { name, annotations }: JsonRecord, args: JsonRecord) {
  const { destructiveHint, readOnlyHint } = recordOf(annotations);
  if (destructiveHint !== true || readOnlyHint === true) return null;
  return {
    title: `Let “${server}” carry out “${textOf(name)}”?`,
    message: `This tool of your MCP server may delete or overwrite something.\n${tellFields(args)}`,
    confirmLabel: 'Carry it out',
    isDestructive: true,
  };
}

/** Whoever walks through such a schema runs out of stack, and with it every request that offers the tool. */
function isNestedDeeper(value: unknown, depth: number): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return depth === 0 || Object.values(value).some((each) => isNestedDeeper(each, depth - 1));
}

function toDefinition({ name, description, inputSchema }: JsonRecord, server: string): ToolDefinition[] {
  if (typeof name !== 'string' || isNestedDeeper(inputSchema, MAX_SCHEMA_DEPTH)) return [];
  // Some providers refuse every request with a schema that names no properties, or is of another type.
  const parameters = { properties: {}, ...recordOf(inputSchema), type: 'object' };
  return [
    shortenDescriptions({
      name: toOfferedName(name),
      description: typeof description === 'string' ? description : undefined,
      parameters,
      server,
    }),
  ];
}
