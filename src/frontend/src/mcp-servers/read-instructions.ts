import { REMOTE_PROGRAM } from '#shared/agents/mcp-servers.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { NewCommandServer, NewRemoteServer } from './new-server.js';

/** What a text has told of a server. */
export type GivenServer =
  | { transport: 'command'; fields: Omit<NewCommandServer, 'description'> }
  | { transport: 'sse'; fields: Pick<NewRemoteServer, 'name' | 'url'> };

const ADDRESS = /^https?:\/\/\S+$/i;
/** How programs call the address of a server in their settings. */
const ADDRESS_FIELDS = ['url', 'serverUrl', 'httpUrl'];
/** Instructions are often copied with the marks around them. */
const MARKDOWN_CODE = /^(```\w*\s|`)([^`]*)`+$/;
const COMMENTS_ABOVE = /^(?:\s*(?:#|\/\/).*(?:\n|$))+/;
/** Another way to start the same server often follows below it. */
const COMMENT = /\n\s*(?:#|\/\/).*/;
/** Editors allow a comma behind the last entry. One within quotes belongs to a value. */
const QUOTED_OR_LAST_COMMA = /("(?:\\.|[^"\\])*")|,(?=\s*[}\]])/g;
/** `NAME=value` before the program. */
const VARIABLE = /^([A-Za-z_]\w*)=(.*)$/s;
/** Windows has programs in folders with spaces, and nobody puts them into quotes. */
const WINDOWS_PROGRAM = /^[a-z]:\\.*?\.(?:exe|cmd|bat)(?=\s|$)/i;
/** Settings begin with a quotation mark as well, but theirs is around a name. */
const QUOTED_PROGRAM = /^"[^"]*[/\\][^"]*"(?!\s*:)/;

/** Reads what the instructions of a server give to copy: a command, an address, or a block of settings in JSON for one or more. */
export function readInstructions(text: string): GivenServer[] {
  const given = text.trim().replace(MARKDOWN_CODE, '$2').replace(COMMENTS_ABOVE, '').trim();
  if (ADDRESS.test(given)) return [describeRemote('', given)];
  if (/^["{]/.test(given) && !QUOTED_PROGRAM.test(given)) return readSettings(given);
  // What stands before it in a terminal, and what leads over the ends of its lines.
  const [command = ''] = given.split(COMMENT);
  const line = command
    .trim()
    .replace(/^\$\s+/, '')
    .replace(/\s\\\s+/g, ' ');
  // Such a bracket begins settings of a form that is not read here.
  if (!line || line.startsWith('[')) return [];
  if (/^\S+ mcp add/.test(line)) return readAddCommand(splitWords(line).slice(2));
  const [, settings] = /^\S+ --add-mcp (.+)/s.exec(line) ?? [];
  return settings ? readSettings(splitWords(settings).join(' ')) : [readCommandLine(line)];
}

/** By such a command, other programs add a server: `… mcp add --transport http name address`, or `… mcp add name -- its command`. */
function readAddCommand([kind, ...words]: string[]): GivenServer[] {
  const variables: NewCommandServer['variables'] = [];
  const headers: [string, string][] = [];
  const named: string[] = [];
  // What follows a program is for the program.
  while (words.length > 0 && (named.length < 2 || ADDRESS.test(named[1]!))) {
    const word = words.shift()!;
    if (!word.startsWith('-')) named.push(word);
    else if (word === '--url') named.push(words.shift() ?? '');
    else if (/^(?:-H|--header)$/.test(word)) headers.push(readHeader(words.shift() ?? ''));
    else if (/^(?:-e|--env)$/.test(word)) {
      while (VARIABLE.test(words[0] ?? '')) variables.push(readVariable(words.shift()!));
    } else if (word !== '--' && !word.includes('=') && !words[0]?.startsWith('-')) words.shift();
  }
  const [name = '', target = ''] = named;
  if (kind === 'add-json') return readSettings(JSON.stringify({ [name]: parse(target) }));
  if (!target) return [];
  return [
    ADDRESS.test(target)
      ? describeRemote(name, target, headers)
      : describeCommand(name, target, words, variables),
  ];
}

function readHeader(text: string): [string, string] {
  const [, name = '', value = ''] = /^([^:]*):\s*(.*)$/s.exec(text) ?? [];
  return [name, value];
}

/** Takes a whole command apart that was typed where only its first word belongs. */
export function takeCommandApart(server: NewCommandServer): NewCommandServer {
  if (!/\s/.test(server.command.trim()) || server.argumentLines.trim()) return server;
  const { command, argumentLines, variables } = readCommandLine(server.command.trim()).fields;
  return { ...server, command, argumentLines, variables: [...server.variables, ...variables] };
}

function readCommandLine(line: string): Extract<GivenServer, { transport: 'command' }> {
  const words = splitCommand(line);
  const start = words.findIndex((word) => !VARIABLE.test(word));
  const variables = words.slice(0, Math.max(start, 0)).map(readVariable);
  const [command = '', ...args] = words.slice(variables.length);
  return describeCommand('', command, args, variables);
}

function readVariable(word: string): { name: string; value: string } {
  const [, name = '', value = ''] = VARIABLE.exec(word)!;
  return { name, value };
}

function splitCommand(line: string): string[] {
  const program = WINDOWS_PROGRAM.exec(line)?.[0];
  return program ? [program, ...splitWords(line.slice(program.length))] : splitWords(line);
}

function splitWords(line: string): string[] {
  const words = line.match(/(?:[^\s"']+|"(?:\\"|[^"])*"|'[^']*'|["'])+/g) ?? [];
  return words.map((word) =>
    word.replace(/"((?:\\"|[^"])*)"|'([^']*)'/g, (_, double?: string, single?: string) =>
      double === undefined ? single! : double.replaceAll('\\"', '"'),
    ),
  );
}

/** Some instructions give the whole file, some only the server's own lines of it. */
function readSettings(text: string): GivenServer[] {
  const settings = parse(text) ?? parse(`{${text.replace(/,\s*$/, '')}}`);
  if (!settings) return [];
  const { mcpServers, servers: listed, context_servers: ofContext, mcp } = settings;
  const servers = [mcpServers, listed, ofContext, recordOf(mcp).servers, settings].find(isRecord)!;
  const named = isServer(servers) ? { '': servers } : servers;
  return Object.entries(named).flatMap(([name, server]) =>
    isServer(server) ? describeServer(name, server) : [],
  );
}

function describeServer(name: string, server: JsonRecord): GivenServer {
  const url = ADDRESS_FIELDS.map((field) => textOf(server[field])).find(Boolean);
  if (url) return describeRemote(name || textOf(server.name), url, Object.entries(recordOf(server.headers)));
  const variables = Object.entries(recordOf(server.env)).map(([name, value]) => ({
    name,
    value: String(value),
  }));
  const args = listOf(server.args).map(String);
  return describeCommand(name || textOf(server.name), textOf(server.command), args, variables);
}

function isServer(value: unknown): value is JsonRecord {
  return isRecord(value) && ['command', ...ADDRESS_FIELDS].some((field) => textOf(value[field]));
}

function parse(text: string): JsonRecord | null {
  const withoutComments = text.split(COMMENT).join('');
  try {
    return recordOf(JSON.parse(withoutComments.replace(QUOTED_OR_LAST_COMMA, '$1')));
  } catch {
    return null;
  }
}

/** Without its key such a server answers nothing. The program that leads to it takes the key from a variable, which is kept sealed. */
function describeRemote(name: string, url: string, headers: [string, unknown][] = []): GivenServer {
  const fields = { name: name || (URL.parse(url)?.hostname ?? ''), url };
  if (headers.length === 0) return { transport: 'sse', fields };
  const variables = headers.map(([, value], index) => ({
    name: `HEADER_KEY_${index + 1}`,
    value: String(value),
  }));
  const args = headers.flatMap(([header], index) => ['--header', `${header}:\${${variables[index]!.name}}`]);
  return describeCommand(fields.name, 'npx', ['-y', REMOTE_PROGRAM, url, ...args], variables);
}

function describeCommand(
  name: string,
  command: string,
  args: string[],
  variables: NewCommandServer['variables'],
): Extract<GivenServer, { transport: 'command' }> {
  return {
    transport: 'command',
    fields: {
      name: name || nameAfter(args.find((word) => !word.startsWith('-')) ?? command),
      // Alone in its field, a program with blanks in its path would be taken apart the next time.
      command: args.length === 0 && splitCommand(command).length > 1 ? `"${command}"` : command,
      argumentLines: args.join('\n'),
      variables,
    },
  };
}

/** "@tides/harbour-server@1.2" and "/home/nora/harbour-server.mjs" are both called "harbour-server". */
function nameAfter(program: string): string {
  const last = program.split(/[/\\]/).at(-1)!;
  return last.replace(/@[^@]*$/, '').replace(/\.\w{1,4}$/, '');
}
