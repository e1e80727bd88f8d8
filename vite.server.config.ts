import { fileURLToPath } from 'node:url';
import { build, defineConfig, type Plugin } from 'vite';

/** The main process and the scripts that it starts as processes or workers of their own. Packages stay in node_modules. */
const SCRIPTS = {
  main: 'desktop/main.ts',
  'embedding-acquisition-process': 'src/backend/common/embeddings/embedding-acquisition-process.ts',
  'embedding-worker': 'src/backend/common/embeddings/embedding-worker.ts',
  'memory-search': 'src/backend/mcp-servers/memory-search/memory-search-process.ts',
  'store-worker': 'src/backend/common/workers/store-worker.ts',
  'local-model-process': 'desktop/utils/models/local-models/engine/process/local-model-process.ts',
  'document-worker': 'desktop/utils/writing/documents/document-worker.ts',
  'import-worker': 'src/backend/server/utils/importers/import-worker.ts',
  'coding-tools-worker': 'desktop/utils/imports/coding-tools/coding-tools-worker.ts',
  'survey-worker': 'desktop/utils/system/file-surveys/survey-worker.ts',
  'summary-worker': 'desktop/utils/imports/conversions/converter/summary-worker.ts',
  'page-worker': 'desktop/utils/knowledge/notebook/page-worker.ts',
  'migrate-folder-structure': 'src/backend/server/utils/migrate-folder-structure-process.ts',
  'copy-journal': 'desktop/scripts/copy-journal-process.ts',
  'legacy-utilities': 'src/backend/server/utils/legacy/index.ts',
};

export default defineConfig({
  plugins: [joinWorkers()],
  build: {
    ssr: true,
    target: 'node20',
    outDir: resolvePath('dist/desktop'),
    emptyOutDir: true,
    sourcemap: true,
    rollupOptions: {
      input: Object.fromEntries(Object.entries(SCRIPTS).map(([name, path]) => [name, resolvePath(path)])),
      // A start loads hundreds of chunks; for each ".js", Node would look for the package that tells what kind it is.
      output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name]-[hash].mjs' },
    },
  },
});

/**
 * Gives each worker all its code in one file. Threads are started whenever somebody waits for much work, and one that loads
 * sixty chunks takes twice as long to start.
 */
function joinWorkers(): Plugin {
  let outDir = '';
  return {
    name: 'join-workers',
    // Chunks do while somebody develops: only they are built anew after each change.
    apply: (config) => !config.build?.watch,
    configResolved(config) {
      outDir = config.build.outDir;
    },
    async closeBundle() {
      for (const [name, path] of Object.entries(SCRIPTS).filter(([name]) => name.endsWith('-worker'))) {
        await build({
          configFile: false,
          logLevel: 'warn',
          build: {
            ssr: resolvePath(path),
            target: 'node20',
            outDir,
            emptyOutDir: false,
            sourcemap: true,
            rollupOptions: { output: { entryFileNames: `${name}.js`, codeSplitting: false } },
          },
        });
      }
    },
  };
}

function resolvePath(path: string): string {
  return fileURLToPath(new URL(path, import.meta.url));
}
