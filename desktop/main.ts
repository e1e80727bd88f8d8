import { fileURLToPath } from 'node:url';
import { startApplication } from './lifecycle/start-application.js';
import { createDesktopShell } from './shell/create-desktop-shell.js';

await startApplication({
  shell: createDesktopShell({ isPackaged: import.meta.env.PROD }),
  // As seen from the built program, which lies two folders below.
  applicationDir: fileURLToPath(new URL('../..', import.meta.url)),
  async startServer(host) {
    const { startEmbeddedServer } = await import('./server/start-server.js');
    await startEmbeddedServer(host);
  },
});
