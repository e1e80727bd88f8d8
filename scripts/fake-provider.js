import { join } from 'node:path';
import { installPackages, ROOT } from './setup.js';

// Plays the model providers for an application that is tried out without keys or costs:
// `node scripts/fake-provider.js [port]`, then start the application with the variables that it prints.

installPackages();
const { runnerImport } = await import('vite');

const { module } = await runnerImport(join(ROOT, 'desktop', 'testing', 'fake-provider.ts'), {
  configFile: false,
  logLevel: 'error',
});
const provider = await module.startFakeProvider({ port: Number(process.argv[2] ?? 0) });
for (const [name, address] of Object.entries(provider.env)) console.log(`${name}=${address}`);
