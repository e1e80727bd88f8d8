import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildApplication, installPackages, ROOT } from './setup.js';

installPackages();
buildApplication();

const application = spawn(process.execPath, [join(ROOT, 'dist', 'desktop', 'main.js')], { stdio: 'inherit' });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => application.kill(signal));
application.on('exit', (code) => process.exit(code ?? 1));
