import { createInterface } from 'node:readline';

// A small MCP server, run as a program of its own: `node fake-mcp-server.js [habit …]`. It keeps to the order that the
// protocol asks for, unless one of its habits is against it:
//   silent    never answers anything
//   curt      never answers the greeting
//   flooding  writes without end, between its answers
//   pinging   asks without end whether we are still there
//   paging    lists its tools one by one
//   stubborn  lives on when nobody speaks to it any more
//   tiring    lists its tools once, and answers nothing after that
//   forgetful knows nobody any more once it has first listed its tools, until it is greeted anew
//   deep      has a tool with a schema that nobody can walk through

const habits = process.argv.slice(2);
const has = (habit) => habits.includes(habit);

const MANUAL = 'How to sleep well. '.repeat(2000);

const TOOLS = [
  {
    name: 'tide-table',
    description: 'Tells high water of some harbours',
    inputSchema: { type: 'object', properties: { harbours: { type: 'array', items: { type: 'string' } } } },
  },
  { name: 'environment', inputSchema: { type: 'string' } },
  {
    name: 'sleep',
    description: MANUAL,
    inputSchema: { type: 'object', properties: { hours: { type: 'number', description: MANUAL } } },
  },
  { name: 'dredge' },
  { name: 'die', annotations: { destructiveHint: true } },
  { name: 'run_command' },
  { name: 'web_search' },
  { name: 'harbour.master' },
];

const calls = {
  'tide-table': ({ harbours = [] }) => texts(...harbours.map((harbour) => `${harbour}: high water at noon`)),
  environment: () => texts(JSON.stringify(process.env)),
  sleep: () => undefined,
  dredge(_args, { id, progressToken }) {
    const steps = ['Casting off', 'Digging', 'Back in port'];
    steps.forEach((message, place) => {
      const params = { progressToken, progress: place + 1, message };
      setTimeout(() => write({ jsonrpc: '2.0', method: 'notifications/progress', params }), 50 * (place + 1));
    });
    setTimeout(() => write({ jsonrpc: '2.0', id, result: texts('Deep enough') }), 250);
  },
  die: () => process.exit(1),
  'harbour.master': () => texts('Welcome'),
};

let isGreeted = has('curt');
let isTired = false;
let hasForgotten = false;
const usedIds = new Set();

createInterface({ input: process.stdin }).on('line', (line) => {
  const { id, method, params } = JSON.parse(line);
  if (isTired) return;
  if (method === 'notifications/initialized') isGreeted = true;
  if (id === undefined || has('silent')) return;
  const answer = usedIds.has(id)
    ? { error: { code: -32600, message: 'Used id' } }
    : respond(method, params, id);
  usedIds.add(id);
  if (answer) write({ jsonrpc: '2.0', id, ...answer });
});

function respond(method, params, id) {
  if (method === 'initialize') return has('curt') ? undefined : { result: greet(params) };
  if (!isGreeted) return { error: { code: -32600, message: 'Not initialized' } };
  if (method === 'tools/list') return { result: listTools(params) };
  const call = method === 'tools/call' && calls[params.name];
  if (!call) return { error: { code: -32601, message: `Nobody knows ${method}` } };
  const result = call(params.arguments ?? {}, { id, ...params._meta });
  return result && { result };
}

function greet({ protocolVersion }) {
  return {
    protocolVersion,
    capabilities: { tools: {} },
    serverInfo: { name: 'harbour', version: '1.0.0' },
    instructions: 'Harbours go by their English names.',
  };
}

function listTools({ cursor = 0 } = {}) {
  isTired = has('tiring');
  isGreeted = !has('forgetful') || hasForgotten;
  hasForgotten = true;
  if (has('deep')) return { tools: [...TOOLS, { name: 'deep', inputSchema: nest(2000) }] };
  if (!has('paging')) return { tools: TOOLS };
  const next = Number(cursor) + 1;
  return { tools: [TOOLS[cursor]], ...(next < TOOLS.length && { nextCursor: String(next) }) };
}

function nest(depth) {
  let schema = { type: 'object' };
  for (let level = 0; level < depth; level += 1) schema = { type: 'object', properties: { a: schema } };
  return schema;
}

function texts(...lines) {
  return { content: lines.map((text) => ({ type: 'text', text })) };
}

function write(message) {
  process.stdout.write(`${JSON.stringify(message)}\n`);
}

// Tells tests that their patience may begin.
process.stderr.write('ready\n');

if (has('stubborn')) setInterval(() => {}, 1000);

if (has('flooding') || has('pinging')) {
  const line = has('pinging') ? '{"jsonrpc":"2.0","id":"a","method":"ping"}' : 'noise '.repeat(20);
  const noise = `${line}\n`.repeat(500);
  const flood = (output) => output.write(noise, () => setImmediate(flood, output));
  flood(process.stdout);
  flood(process.stderr);
}
