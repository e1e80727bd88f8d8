import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { MEMORY_SETTINGS } from './application.js';
import { buildApplication, installPackages, ROOT, run } from './setup.js';

// Generates a large store in a temporary folder, measures the application's code on it and prints one table.

installPackages();
buildApplication();
// The application is to run as users have it.
Object.assign(process.env, MEMORY_SETTINGS, { BUILT_APPLICATION: ROOT });
const { build } = await import('vite');

const source = join(ROOT, 'desktop', 'testing', 'bench');
const outDir = join(ROOT, 'dist', 'bench');
await build({
  configFile: false,
  root: ROOT,
  logLevel: 'warn',
  build: {
    ssr: true,
    target: 'node20',
    outDir,
    rollupOptions: {
      input: {
        generate: join(source, 'generate-store.ts'),
        main: join(source, 'main.ts'),
        'store-worker': join(ROOT, 'src', 'backend', 'common', 'workers', 'store-worker.ts'),
      },
      // As in the application's build, where the store looks for its workers one folder above.
      output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name]-[hash].js' },
    },
  },
});

const folder = mkdtempSync(join(tmpdir(), 'kestrelbay-bench-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));

// Two processes, so that the memory that the generator took does not count.
run(process.execPath, [join(outDir, 'generate.js'), folder]);
run(process.execPath, [join(outDir, 'main.js'), folder]);
