import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { installPackages, ROOT } from './setup.js';

installPackages();
process.env.NODE_ENV = 'development';
const { build, createServer } = await import('vite');

const interfaceServer = await createServer({ configFile: join(ROOT, 'vite.config.ts') });
await interfaceServer.listen();
interfaceServer.printUrls();

let application;
const outDir = join(ROOT, 'dist', 'development');
const watcher = await build({
  configFile: join(ROOT, 'vite.server.config.ts'),
  mode: 'development',
  logLevel: 'warn',
  build: { outDir, watch: {} },
});
watcher.on('event', ({ code, error }) => {
  if (code === 'ERROR') console.error(error);
  if (code === 'END') restartApplication();
});

async function restartApplication() {
  if (application) {
    const ended = new Promise((resolve) => application.once('exit', resolve));
    if (application.exitCode === null && application.kill()) await ended;
  }
  application = spawn(process.execPath, [join(outDir, 'main.js')], { stdio: 'inherit' });
}

process.on('SIGINT', async () => {
  application?.kill();
  await Promise.all([watcher.close(), interfaceServer.close()]);
  process.exit();
});
