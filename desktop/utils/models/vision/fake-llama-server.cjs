// Stands for the real program in tests. The content of the "model" tells how it behaves.
const { readFileSync } = require('node:fs');
const { createServer } = require('node:http');

const args = process.argv.slice(2);
/**
 * Gives the argument that follows a flag, so the flag itself has to be present.
 */
const after = (name) => args[args.indexOf(name) + 1];
const behaviour = readFileSync(after('-m'), 'utf8');
if (behaviour === 'broken') process.exit(1);
// On POSIX systems a listener replaces the default exit on SIGTERM, so a stronger signal is needed
// to end this process.
if (behaviour === 'stubborn') process.on('SIGTERM', () => {});

createServer((req, res) => {
  if (req.url === '/health') {
    const isLoading = behaviour === 'endless';
    res.statusCode = isLoading ? 503 : 200;
    res.end(JSON.stringify(isLoading ? { error: { message: 'Loading model' } } : { status: 'ok' }));
    return;
  }
  // Health answers without a key; other paths want it. The pid tells a test which process replied.
  const isKnown = req.headers.authorization === `Bearer ${process.env.LLAMA_API_KEY}`;
  res.statusCode = isKnown ? 200 : 401;
  res.end(JSON.stringify({ pid: process.pid, args }));
}).listen(Number(after('--port')), process.env.LLAMA_ARG_HOST);
