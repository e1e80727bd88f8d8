import { fileURLToPath } from 'node:url';
import { build, defineConfig, type Plugin } from 'vite';
import packageList from './package.json' with { type: 'json' };

/** The main process and the scripts that it starts as processes or workers of their own. */
const SCRIPTS = {
  main: 'desktop/main.ts',
  'show-running': 'desktop/shell/system/show-running-process.ts',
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

/** Every start loads these packages, which have a hundred small files: they become part of the build. The others stay outside. */
const LOADED_AT_START = [
  'cors',
  'cross-spawn',
  'entities',
  'express',
  'htmlparser2',
  'marked',
  'multer',
  'uqr',
  'ws',
  'yazl',
];

/**
 * What runs from the first moment on, and the server with all its routes. In files of their own, their thousand modules would
 * take longer to find than to run. The entry stays by itself, since it finds the application's folder from its own place.
 */
const START_CHUNKS = [
  {
    name: 'start',
    tags: ['$initial' as const],
    test: (id: string) => !id.endsWith('/desktop/main.ts'),
    priority: 1,
  },
  { name: 'server', test: /\/desktop\/(server|routes)\// },
];

// For each ".js", Node would look for the package that tells what kind it is.
const FILE_NAMES = { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name]-[hash].mjs' };

export default defineConfig(({ mode }) => {
  const common = {
    ssr: true,
    target: 'node20',
    outDir: resolvePath('dist/desktop'),
    emptyOutDir: true,
    sourcemap: true,
  };
  if (mode === 'development') {
    // All scripts share many small chunks: after a change, only few of them are built anew.
    const input = Object.fromEntries(
      Object.entries(SCRIPTS).map(([name, path]) => [name, resolvePath(path)]),
    );
    return { build: { ...common, rollupOptions: { input, output: FILE_NAMES } } };
  }
  return {
    plugins: [joinScripts()],
    ssr: {
      noExternal: true,
      external: Object.keys(packageList.dependencies).filter((name) => !LOADED_AT_START.includes(name)),
    },
    build: {
      ...common,
      rollupOptions: {
        input: { main: resolvePath(SCRIPTS.main) },
        output: { ...FILE_NAMES, codeSplitting: { groups: START_CHUNKS } },
      },
    },
  };
});

/**
 * Gives each other script all its code in one file. Most are threads that are started whenever somebody waits for much work,
 * and one that loads sixty chunks takes twice as long to start.
 */
function joinScripts(): Plugin {
  let outDir = '';
  return {
    name: 'join-scripts',
    configResolved(config) {
      outDir = config.build.outDir;
    },
    async closeBundle() {
      const { main: _main, ...others } = SCRIPTS;
      for (const [name, path] of Object.entries(others)) {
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
