import { join } from 'node:path';
import { runApplication, whenToldToEnd } from './application.js';
import { prepareApplication, ROOT } from './setup.js';

if (!prepareApplication()) {
  console.log('To use the new version, quit it and start it again.');
  process.exit();
}

// The memories of many years need more than the default heap, which cannot be raised from inside the process.
const application = runApplication(['--max-old-space-size=4096', join(ROOT, 'dist', 'desktop', 'main.js')], {
  onEnd: (code) => process.exit(code),
});
whenToldToEnd(application.end);
