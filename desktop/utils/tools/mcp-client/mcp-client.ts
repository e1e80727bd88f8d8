import type { ChildProcess } from 'node:child_process';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { errorMessage, isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { filterV1ToolNames, isV1CapabilityEnabled } from '../../../config/v1-execution-policy.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import { findProgressTeller } from '../../models/tool-loop/tool-progress.js';
import type { FindRefusal } from '../consent/ask-first.js';
import { noteOutsideTexts } from '../consent/outside-texts.js';
import type { UserMcpServerHandle } from '../mcp-servers/run-server.js';
import { connectTo } from './connect-to.js';
import { fitArguments } from './fit-arguments.js';
import { toDefinition } from './tool-definition.js';
import { createToolNamer, type ToolNamesOptions, toSendableName } from './tool-names.js';
import { readToolResult, type ToolResult } from './tool-result.js';

type ServerHandle = { process: ChildProcess };

type ServerEntry = ServerHandle & { config?: Pick<UserMcpServerHandle['config'], 'name'> };

type ClientOptions = ToolNamesOptions & {
  userMcpServers: ReadonlyMap<string, ServerEntry>;
  clock?: Clock;
};

/** A tool as its server describes it. */
export type ServerTool = {
  serverId: string;
  /** What the user calls the server. */
  server: string;
  tool: JsonRecord;
};

/** With what the server says of all its tools. */
export type DescribedTool = ServerTool & { instructions?: string };

export type ServerCall = {
  findRefusal: FindRefusal;
  /** A question to the user before the server gets these arguments. */
  askAboutCall?: (called: ServerTool, args: JsonRecord) => Promise<ConsentQuestion | null>;
  signal?: AbortSignal;
};

const LISTING = { timeoutMs: 5000, timeoutMessage: 'Timeout waiting for tools list' };
const RETURN_MS = 250;
const MAX_SCHEMA_DEPTH = 64;
const CALL = { timeoutMs: 30_000, timeoutMessage: 'Timeout waiting for tool execution' };

/** These did not answer when they were last asked for their tools. */
const silentServers = new WeakSet<ChildProcess>();

/** Lists and calls the tools of the user's MCP servers. Every server in the table runs with the user's consent. */
export function createMcpClient({ userMcpServers, clock = systemClock, ...naming }: ClientOptions) {
  const nameTools = createToolNamer(naming);
  /** By the names that models know. Each stays with its server, since what is meant for one must not reach another. */
  const offers = new Map<string, ServerTool>();

  /** The tools as the server describes them; rejects when it does not answer in time. */
  async function queryMcpServerTools({ process }: ServerHandle): Promise<JsonRecord[]> {
    if (!isRunning(process)) throw new Error('Server process is not running');
    const connection = await connectTo(process, clock);
    return connection.talkAgain(LISTING, async (ask) => {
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
    const moment = new Promise<[]>((resolve) => clock.after(RETURN_MS, () => resolve([])));
    return Promise.race([listing, moment]);
  }

  async function describeTools(
    serverId: string,
    { process, config }: ServerEntry,
    debugLog: DebugLog,
  ): Promise<DescribedTool[]> {
    const listed = await listToolsPatiently(process, debugLog);
    const tools = [...new Map(listed.filter(isUsable).map((tool) => [tool.name, tool])).values()];
    if (tools.length === 0) return [];
    const server = config?.name ?? serverId;
    const instructions = (await connectTo(process, clock)).readInstructions();
    if (instructions) noteOutsideTexts(`the instructions of “${server}”`);
    // They go with the first tool, which is left out last where there are too many for a model.
    return tools.map((tool, place) => ({
      ...{ serverId, server, tool },
      ...(place === 0 && { instructions }),
    }));
  }

  /** The tools of each running server, in the order of the table. */
  async function listMcpTools(debugLog: DebugLog): Promise<ToolDefinition[]> {
    const running = isV1CapabilityEnabled('thirdPartyMcp')
      ? [...userMcpServers].filter(([, { process }]) => isRunning(process))
      : [];
    const lists = await Promise.all(running.map(([id, handle]) => describeTools(id, handle, debugLog)));
    const tools = lists.flat();
    const named = tools.map(({ serverId, tool }) => ({ serverId, name: textOf(tool.name) }));
    const names = await nameTools(named, debugLog);
    return tools.map((tool, place) => {
      offers.set(names[place]!, tool);
      return toDefinition(names[place]!, tool);
    });
  }

  /** Runs a tool by the name that models know; undefined when no server has it. */
  async function executeMcpTool(
    name: string,
    args: JsonRecord,
    debugLog: DebugLog,
    { findRefusal, askAboutCall, signal }: ServerCall,
  ): Promise<ToolResult | undefined> {
    const offeredName = toSendableName(name);
    if (!offers.has(offeredName)) await listMcpTools(debugLog);
    const offer = offers.get(offeredName);
    const handle = offer && userMcpServers.get(offer.serverId);
    if (!handle) return undefined;
    const { server, tool } = offer;
    try {
      if (!isRunning(handle.process)) throw new Error(`the server ${server} has ended`);
      const needsYes = async () => (await askAboutCall?.(offer, args)) ?? null;
      const refusal = await findRefusal({ needsYes }, args, undefined);
      if (refusal) return { error: refusal };
      const params = { name: tool.name, arguments: fitArguments(args, tool.inputSchema) };
      const connection = await connectTo(handle.process, clock);
      const patience = { ...CALL, onProgress: findProgressTeller(), signal };
      return readToolResult(await connection.talk(patience, (ask) => ask('tools/call', params)));
    } catch (error) {
      return { error: `MCP tool execution failed: ${errorMessage(error)}` };
    }
  }

  return { queryMcpServerTools, listMcpTools, executeMcpTool };
}

export function isRunning({ exitCode, signalCode, killed }: ChildProcess): boolean {
  return exitCode === null && signalCode === null && !killed;
}

/** What the application does not allow, no server brings back by another name. */
function isUsable({ name, inputSchema }: JsonRecord): boolean {
  if (typeof name !== 'string' || filterV1ToolNames([name]).length === 0) return false;
  return !isNestedDeeper(inputSchema, MAX_SCHEMA_DEPTH);
}

/** Whoever walks through such a schema runs out of stack, and with it every request that offers the tool. */
function isNestedDeeper(value: unknown, depth: number): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return depth === 0 || Object.values(value).some((each) => isNestedDeeper(each, depth - 1));
}
