import { fileURLToPath } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { createContentSecurityPolicyForMeta } from './desktop/security/content-security-policy.js';
import { DEV_RENDERER_ORIGIN } from './desktop/security/trusted-url.js';
import { frameLibrary } from './src/frontend/frame-library/plugin.js';
import { threeCopies } from './src/frontend/frame-library/three-copies.js';

const API_PORT = process.env.PORT ?? '8765';

/** What many screens have in common, without anything that needs a large library. */
const COMMON =
  /lucide-react|\/src\/shared\/|\/src\/lib\/((words|server|window|files|forms|settings|work)\/|ui\/[^/]+$)/;

/** The interface. In development its server proxies the API, so that pages and calls share one origin. */
export default defineConfig({
  root: fileURLToPath(new URL('src/frontend', import.meta.url)),
  plugins: [react(), tailwind(), pagePolicy(), frameLibrary(), threeCopies()],
  build: {
    outDir: fileURLToPath(new URL('dist/frontend', import.meta.url)),
    emptyOutDir: true,
    // The page's policy admits no inline scripts, and fonts are cheaper as files that the browser keeps.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    // The 3-D kit is one large piece that loads after the first paint.
    chunkSizeWarningLimit: 700,
    // Each screen would load sixty small files, and wait for every six of them.
    rollupOptions: {
      output: { codeSplitting: { groups: [{ name: 'common', test: COMMON, minShareCount: 4 }] } },
    },
  },
  server: {
    host: 'localhost',
    port: 5173,
    strictPort: true,
    proxy: Object.fromEntries(
      ['/api', '/preview', '/gw-lib', '/shell'].map((path) => [
        path,
        {
          target: `http://127.0.0.1:${API_PORT}`,
          // Each window holds one connection through which it hears what happens.
          ws: path === '/shell',
          // Browsers send no Origin with same-origin reads, but the API's development gate asks for one. Other sites'
          // requests must not get it: they would pass that gate.
          configure: (proxy) => {
            proxy.on('proxyReq', (request, { headers }) => {
              if (headers['sec-fetch-site'] === 'same-origin')
                request.setHeader('origin', DEV_RENDERER_ORIGIN);
            });
          },
        },
      ]),
    ),
  },
});

/** The built page carries the same policy that the server sends with it, should it ever be opened without one. */
function pagePolicy(): Plugin {
  const content = createContentSecurityPolicyForMeta({ isDev: false });
  return {
    name: 'page-policy',
    apply: 'build',
    transformIndexHtml: () => [
      { tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content }, injectTo: 'head-prepend' },
    ],
  };
}
