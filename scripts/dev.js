/*
 * Runs the application for development, with a server for the interface and a build that watches
 * the server code. Each finished build calls `restartApplication`, which ends the running
 * application, waits for it and starts the new one. `builds`, `endApplication` and `ended` carry
 * the state between restarts and `endAll`.
 */
import { once } from 'node:events';
import { createServer as createProbe } from 'node:net';
import { join } from 'node:path';
import { runApplication, whenToldToEnd } from './application.js';
import { installPackages, ROOT } from './setup.js';

installPackages();
process.env.NODE_ENV = 'development';
// The interface's server passes the API's calls on, so it has to know the port before the application listens there.
process.env.PORT ??= await findFreePort();
const { build, createServer } = await import('vite');

const interfaceServer = await createServer({ configFile: join(ROOT, 'vite.config.ts') });
await interfaceServer.listen();
interfaceServer.printUrls();

const outDir = join(ROOT, 'dist', 'development');
const watcher = await build({
  configFile: join(ROOT, 'vite.server.config.ts'),
  mode: 'development',
  logLevel: 'warn',
  build: { outDir, watch: {} },
});
let builds = 0;
let endApplication = () => {};
let ended = Promise.resolve();
watcher.on('event', ({ code, error }) => {
  if (code === 'ERROR') console.error(error);
  if (code === 'END') restartApplication();
});

async function restartApplication() {
  // Remembers which build this call serves. If builds 2 and 3 both finish while the old
  // application is still saving, the call for 2 finds `builds` at 3 and leaves the start to the
  // other.
  const build = ++builds;
  endApplication();
  await ended;
  // A newer build may have come meanwhile, or the end of everything.
  if (build !== builds) return;
  ended = new Promise((onEnd) => {
    endApplication = runApplication(['--enable-source-maps', join(outDir, 'main.js')], { onEnd }).end;
  });
}

async function endAll() {
  // Makes a restart that is still waiting give up, so that nothing starts during the shutdown.
  builds++;
  endApplication();
  await Promise.all([ended, watcher.close(), interfaceServer.close()]);
  process.exit();
}

async function findFreePort() {
  // Port 0 lets the system pick a free one; the probe is closed again so that the application can
  // listen there.
  const probe = createProbe().listen(0, '127.0.0.1');
  await once(probe, 'listening');
  const { port } = probe.address();
  probe.close();
  return String(port);
}

whenToldToEnd(endAll);
