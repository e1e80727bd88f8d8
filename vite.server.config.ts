import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

/** The main process and the scripts that it starts as processes of their own. Packages stay in node_modules. */
export default defineConfig({
  build: {
    ssr: true,
    target: 'node20',
    outDir: fileURLToPath(new URL('dist/desktop', import.meta.url)),
    emptyOutDir: true,
    sourcemap: true,
    rollupOptions: {
      input: {
        main: fileURLToPath(new URL('desktop/main.ts', import.meta.url)),
      },
      output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name]-[hash].js' },
    },
  },
});
