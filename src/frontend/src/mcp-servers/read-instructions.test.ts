/*
 * Checks that texts copied from a server's instructions become the fields of a form. Tables feed
 * readInstructions with command lines, add commands of other programs and JSON blocks, and compare
 * the entire result, so a surplus server or field fails as well. The last tests cover
 * takeCommandApart, and that a program's path survives the way through it and toCommandRequest.
 */
import { expect, test } from 'vitest';
import { REMOTE_PROGRAM } from '#shared/agents/mcp-servers.js';
import { EMPTY_COMMAND_SERVER, toCommandRequest } from './new-server.js';
import { readInstructions, takeCommandApart } from './read-instructions.js';

/**
 * Arguments expected for an address with one header. The backslash keeps ${HEADER_KEY_1} as
 * literal text: the argument only names the variable, while Bearer 1 stands among the variables.
 */
const WITH_KEY = [
  ...['-y', REMOTE_PROGRAM, 'https://sea.example/mcp'],
  ...['--header', `Authorization:\${HEADER_KEY_1}`],
];
/**
 * The blanks show that values from JSON are not split into words. A block without a name takes the
 * first argument that has no leading dash, hence tide server in the last row below.
 */
const block = { command: 'uvx', args: ['tide server', '-v'], env: { TIDE_KEY: 'a b' } };

test.each([
  ['npx -y @sea/tides@1.2 --port 80', 'tides', 'npx', ['-y', '@sea/tides@1.2', '--port', '80'], {}],
  [
    `$ KEY=1 node "/my files/tides.mjs" --at='a b'`,
    'tides',
    'node',
    ['/my files/tides.mjs', '--at=a b'],
    { KEY: '1' },
  ],
  ['other mcp add sea -e KEY=1 -- npx -y tides', 'sea', 'npx', ['-y', 'tides'], { KEY: '1' }],
  [
    `other mcp add-json sea '${JSON.stringify({ command: 'npx', args: ['tides'] })}'`,
    'sea',
    'npx',
    ['tides'],
    {},
  ],
  [
    `editor --add-mcp '${JSON.stringify({ name: 'sea', command: 'npx', args: ['tides'] })}'`,
    'sea',
    'npx',
    ['tides'],
    {},
  ],
  [
    'other mcp add --transport http sea https://sea.example/mcp --header "Authorization: Bearer 1"',
    'sea',
    'npx',
    WITH_KEY,
    { HEADER_KEY_1: 'Bearer 1' },
  ],
  [
    JSON.stringify({ sea: { url: 'https://sea.example/mcp', headers: { Authorization: 'Bearer 1' } } }),
    'sea',
    'npx',
    WITH_KEY,
    { HEADER_KEY_1: 'Bearer 1' },
  ],
  [
    String.raw`editor --add-mcp "{\"name\":\"sea\",\"command\":\"npx\",\"args\":[\"tides\"]}"`,
    'sea',
    'npx',
    ['tides'],
    {},
  ],
  ['# Add the tides, or\n# the moon\nnpx -y tides\n# Or:\nuvx tides', 'tides', 'npx', ['-y', 'tides'], {}],
  [
    '```json\n// mcp.json\n{"command": "npx",\n  // Or "moon"\n"args": ["tides"]}\n```',
    'tides',
    'npx',
    ['tides'],
    {},
  ],
  ['```sh npx -y tides```', 'tides', 'npx', ['-y', 'tides'], {}],
  ['{"command": "npx", "args": ["tides", "{a,}", ], }', 'tides', 'npx', ['tides', '{a,}'], {}],
  ['C:\\Program Files\\tides.exe -v', 'tides', 'C:\\Program Files\\tides.exe', ['-v'], {}],
  [JSON.stringify({ mcpServers: { sea: block } }, null, 2), 'sea', block.command, block.args, block.env],
  [`"sea": ${JSON.stringify(block)},`, 'sea', block.command, block.args, block.env],
  [JSON.stringify(block), 'tide server', block.command, block.args, block.env],
])('%s fills the fields of a command', (text, name, command, args, env) => {
  // Arguments are kept as one text with a line for each, so an argument with a blank, such as /my
  // files/tides.mjs, stays whole.
  const variables = Object.entries(env).map(([name, value]) => ({ name, value }));
  const fields = { name, command, argumentLines: args.join('\n'), variables };
  expect(readInstructions(text)).toEqual([{ transport: 'command', fields }]);
});

// Without headers an address stays a remote server, called after its host if no name is given. An
// unknown option takes the next word as its value unless that begins with a dash: --secret takes
// nothing, --port takes 80, and sea is left as the name.
test.each([
  ['https://sea.example/sse', 'sea.example'],
  ['{"mcpServers": {"sea": {"url": "https://sea.example/sse"}}}', 'sea'],
  ['other mcp add --transport http sea https://sea.example/sse', 'sea'],
  ['other mcp add sea --url https://sea.example/sse', 'sea'],
  ['other mcp add --secret --port 80 \\  sea \\  https://sea.example/sse', 'sea'],
  ['{"servers": {"sea": {"httpUrl": "https://sea.example/sse", }, } }', 'sea'],
  ['``` https://sea.example/sse ```', 'sea.example'],
])('%s fills the fields of a remote server', (text, name) => {
  const fields = { name, url: 'https://sea.example/sse' };
  expect(readInstructions(text)).toEqual([{ transport: 'sse', fields }]);
});

// Broken JSON, settings without a server and forms that are not read must give an empty list and
// never throw, as the field for pasting reads on each change.
test.each([
  '',
  '# Add',
  '[mcp_servers.sea] command = "npx"',
  '{"mcpServers": ',
  '{"theme": "dark"}',
  '"url"',
])('%j tells of no server', (text) => {
  expect(readInstructions(text)).toEqual([]);
});

test('settings with several servers give all of them', () => {
  const url = 'https://sea.example/sse';
  const given = readInstructions(JSON.stringify({ mcpServers: { tides: block, sea: { url } } }));
  expect(given.map(({ fields }) => fields.name)).toEqual(['tides', 'sea']);
});

test('a whole command in the field for its first word is taken apart, unless the arguments are given', () => {
  const typed = { ...EMPTY_COMMAND_SERVER, name: 'Sea', command: 'npx -y tides' };
  expect(takeCommandApart(typed)).toMatchObject({ name: 'Sea', command: 'npx', argumentLines: '-y\ntides' });
  const apart = { ...typed, command: '/my tools/tides', argumentLines: '-v' };
  // toBe asks for the very same object: once arguments are given, the blank in /my tools/tides
  // belongs to the path.
  expect(takeCommandApart(apart)).toBe(apart);
});

test.each([
  ['"/my tools/tides"', '/my tools/tides'],
  ["KEY=1 '/my tools/tides'", '/my tools/tides'],
  ['{"command": "/my tools/tides"}', '/my tools/tides'],
  ['C:\\My Tools\\tides.exe', 'C:\\My Tools\\tides.exe'],
])('the program of %s stays whole, however often its field is left', (text, command) => {
  const [given] = readInstructions(text);
  // A lone program with a blank in its path comes back in quotes, so taking it apart yields one
  // word, which is quoted again. A Windows path needs no quotes, as its ending shows where the
  // program stops.
  const left = takeCommandApart({ ...EMPTY_COMMAND_SERVER, ...given!.fields });
  expect(toCommandRequest(takeCommandApart(left))).toMatchObject({ command, args: [] });
});
