import type { ChildProcess } from 'node:child_process';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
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

type AskedServer = ServerHandle & { id: string; tools: JsonRecord[] };

type ClientOptions = {
  userMcpServers: ReadonlyMap<string, Pick<UserMcpServerHandle, 'process'>>;
  clock?: Clock;
};

const LISTING = { timeoutMs: 5000, timeoutMessage: 'Timeout waiting for tools list' };
const RETURN_MS = 250;
const CALL = { timeoutMs: 30_000, timeoutMessage: 'Timeout waiting for tool execution' };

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

  /** The tools of each running server, in the order of the table. One that does not answer counts as having none. */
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
  async function listToolsPatiently(process: ChildProcess, debugLog: DebugLog): Promise<JsonRecord[]> {
    const wasSilent = silentServers.has(process);
    const listing = queryMcpServerTools({ process }).then(
      (tools) => {
        silentServers.delete(process);
        return tools;
      },
      () => {
        silentServers.add(process);
        debugLog('[mcp] a server did not list its tools');
        return [];
      },
    );
    if (!wasSilent) return listing;
    return Promise.race([listing, new Promise<[]>((resolve) => clock.after(RETURN_MS, () => resolve([])))]);
  }

  async function listMcpTools(debugLog: DebugLog): Promise<ToolDefinition[]> {
    const servers = await listServers(debugLog);
    return servers.flatMap(({ id, tools }) => tools.flatMap((tool) => toDefinition(tool, id)));
  }

  /**
   * Runs the tool on the first server that lists it, by its own name or the one that models know; undefined when none
   * does.
   */
  async function executeMcpTool(
    name: string,
    args: JsonRecord,
    debugLog: DebugLog,
    findRefusal: FindRefusal,
  ): Promise<ToolResult | undefined> {
    for (const { id, process, tools } of await listServers(debugLog)) {
      const tool =
        tools.find((each) => each.name === name) ??
        tools.find((each) => toOfferedName(textOf(each.name)) === name);
      if (!tool) continue;
      const refusal = await findRefusal(
        { needsYes: (args) => askAboutTool(id, tool, args) },
        args,
        undefined,
      );
      if (refusal) return { error: refusal };
      try {
        const params = { name: tool.name, arguments: fitArguments(args, tool.inputSchema) };
        const connection = await connectTo(process, clock);
        return readToolResult(await connection.talk(CALL, (ask) => ask('tools/call', params)));
      } catch (error) {
        return { error: `MCP tool execution failed: ${errorMessage(error)}` };
      }
    }
    return undefined;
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
  const values = Object.entries(args).map(
    ([key, value]) => `${key}: ${textOf(value) || JSON.stringify(value)}`,
  );
  return {
    title: `Let “${server}” carry out “${textOf(name)}”?`,
    message: ['This tool of your MCP server may delete or overwrite something.', ...values].join('\n'),
    confirmLabel: 'Carry it out',
    isDestructive: true,
  };
}

function toDefinition({ name, description, inputSchema }: JsonRecord, server: string): ToolDefinition[] {
  if (typeof name !== 'string') return [];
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
