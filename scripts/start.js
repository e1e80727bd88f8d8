import { join } from 'node:path';
import { runApplication } from './application.js';
import { buildApplication, installPackages, ROOT } from './setup.js';

installPackages();
buildApplication();

// The memories of many years need more than the default heap, which cannot be raised from inside the process.
const application = runApplication(['--max-old-space-size=4096', join(ROOT, 'dist', 'desktop', 'main.js')], {
  onEnd: (code) => process.exit(code),
});
process.on('SIGTERM', application.end);
// The terminal has sent it to the application as well; a second one would end that in the middle of its last writes.
process.on('SIGINT', () => {});
