import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildApplication, installPackages, ROOT } from './setup.js';

installPackages();
buildApplication();

// The memories of many years need more than the default heap, which cannot be raised from inside the process.
const application = spawn(
  process.execPath,
  ['--max-old-space-size=4096', join(ROOT, 'dist', 'desktop', 'main.js')],
  { stdio: 'inherit' },
);
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => application.kill(signal));
application.on('exit', (code) => process.exit(code ?? 1));
