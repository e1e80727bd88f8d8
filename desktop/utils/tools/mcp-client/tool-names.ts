import { createHash } from 'node:crypto';
import type { DebugLog } from '#base/debug-log.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';

/** No provider takes more, and the strictest of them wants a letter or an underscore at the beginning. */
const LONGEST_NAME = 64;
const MARK_LENGTH = 8;
/** Of a server's id: what the tool does must still be readable behind it. */
const LONGEST_SERVER = 24;

export type NamedTool = { serverId: string; name: string };

export type ToolNamesOptions = {
  settingsManager: Pick<Settings, 'getSettings' | 'changeSettings'>;
  /** Whether the application has a tool of its own that answers to this name. */
  isTaken(name: string): boolean;
};

/**
 * Under which name models know each tool of the user's servers. The first of a name has it as it is, all others with their
 * server's before it. That stays so whatever starts first the next time: a conversation that goes on must reach the same server.
 */
export function createToolNamer({ settingsManager, isTaken }: ToolNamesOptions) {
  function addNames(known: Record<string, string> = {}, tools: NamedTool[]) {
    // A later version of the application may have taken one.
    const kept = Object.entries(known).filter(([, name]) => !isTaken(name));
    const byTool = Object.fromEntries(kept);
    const used = new Set(Object.values(byTool));
    let isChanged = false;
    for (const tool of tools) {
      if (byTool[keyOf(tool)]) continue;
      const name = listNames(tool).find((each) => !used.has(each) && !isTaken(each))!;
      byTool[keyOf(tool)] = name;
      used.add(name);
      isChanged = true;
    }
    return { byTool, isChanged };
  }

  /** In the order of the tools. */
  return async function nameTools(tools: NamedTool[], debugLog: DebugLog): Promise<string[]> {
    let names = addNames(settingsManager.getSettings().mcpToolNames, tools);
    if (names.isChanged) {
      try {
        await settingsManager.changeSettings(({ mcpToolNames }) => {
          names = addNames(mcpToolNames, tools);
          return { mcpToolNames: names.byTool };
        });
      } catch {
        // They can be called all the same, by these names until the next start.
        debugLog('[mcp] the names of tools were not kept');
      }
    }
    return tools.map((tool) => names.byTool[keyOf(tool)]!);
  };
}

/** Undefined for a tool that no model has been offered yet. */
export function findToolName(
  { mcpToolNames = {} }: Pick<SettingsValues, 'mcpToolNames'>,
  tool: NamedTool,
): string | undefined {
  return mcpToolNames[keyOf(tool)];
}

/** What is left when the application no longer knows a server. */
export function withoutServerNames(names: Record<string, string> = {}, serverId: string) {
  return Object.fromEntries(Object.entries(names).filter(([key]) => !key.startsWith(`${serverId}/`)));
}

/** An id is the name of a folder, and holds no such stroke. */
const keyOf = ({ serverId, name }: NamedTool) => `${serverId}/${name}`;

/** The last one is nobody else's. */
function listNames(tool: NamedTool): string[] {
  const { serverId, name } = tool;
  const long = `${serverId.slice(0, LONGEST_SERVER)}_${name}`;
  return [toSendableName(name), toSendableName(long), withMark(long, keyOf(tool))];
}

/** Many servers use dots, for which a provider refuses the request. */
export function toSendableName(name: string): string {
  const plain = replaceLetters(name);
  // Long names often differ only at their end.
  return plain.length <= LONGEST_NAME ? plain : withMark(name, name);
}

function withMark(name: string, meant: string): string {
  const mark = createHash('sha256').update(meant).digest('hex').slice(0, MARK_LENGTH);
  return `${replaceLetters(name).slice(0, LONGEST_NAME - MARK_LENGTH - 1)}_${mark}`;
}

const replaceLetters = (name: string) => name.replace(/[^A-Za-z0-9_-]/g, '_').replace(/^(?=[^A-Za-z_])/, '_');
